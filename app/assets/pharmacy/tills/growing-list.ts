/** So many rows are drawn at first. */
const FIRST = 40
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

  function grow({ target }: Event) {
    const { scrollTop, clientHeight, scrollHeight } = target as Element
    if (shown >= all || scrollTop + 2 * clientHeight < scrollHeight) return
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
    },
    /** Draws as far as a row, so that it can be scrolled to. */
    reach(place: number) {
      if (place < shown) return
      shown = place + MORE
      show()
    },
  }
}
