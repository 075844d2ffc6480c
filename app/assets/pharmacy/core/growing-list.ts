/** So many rows are drawn at first. */
const FIRST = 30
/** More as somebody scrolls to them. */
const MORE = 100

/** A list of which only the rows that somebody scrolls to are drawn. `drawRows` answers how many there are in all. */
export function growingList(scroller: () => Element, drawRows: (most: number) => number) {
  let shown = FIRST
  let all = 0
  let asked = ''
  let isWatched = false

  function show() {
    all = drawRows(shown)
    if (isWatched) return
    isWatched = true
    scroller().addEventListener('scroll', grow, { passive: true })
  }

  /** A screen before the end of what is drawn. */
  function grow() {
    const { scrollTop, clientHeight, scrollHeight } = scroller()
    if (scrollTop + 2 * clientHeight > scrollHeight) drawMore()
  }

  /** On a very tall screen the first rows leave nothing to scroll. */
  function fill() {
    const { clientHeight, scrollHeight } = scroller()
    if (clientHeight && clientHeight >= scrollHeight) drawMore()
  }

  function drawMore() {
    if (shown >= all) return
    shown += MORE
    show()
  }

  return {
    /** Begins again at its top when it is asked for something else. */
    draw(question: string) {
      if (question !== asked) {
        asked = question
        shown = FIRST
        if (isWatched) scroller().scrollTop = 0
      }
      show()
      if (shown < all) requestAnimationFrame(fill)
    },
    /** Draws as far as a row, so that it can be scrolled to. */
    reach(place: number) {
      if (place < shown) return
      shown = place + MORE
      show()
    },
  }
}
