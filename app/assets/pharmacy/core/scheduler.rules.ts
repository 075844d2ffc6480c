// Which render functions run at a redraw. The page holds some twenty views, of which one or two show: the first
// redraws learn where each function draws, later ones leave a hidden view alone until somebody opens it.

type Render = () => void

interface Job {
  /** The views that it was seen to draw into. */
  views: Set<string>
  /** It also draws outside the views: top bar, side bar, dialogs. */
  out: boolean
  /** It was seen to draw at all. */
  seen: boolean
  /** It has missed a redraw. */
  dirty: boolean
}

interface Surroundings {
  isShown(view: string): boolean
  /** Runs the function and answers the views it drew into, "" for what lies outside them. */
  viewsDrawnBy(render: Render): Iterable<string>
  failed(reason: unknown): void
}

/** So many redraws run everything, whatever was asked for. */
const LEARNING = 2

export function createScheduler({ isShown, viewsDrawnBy, failed }: Surroundings) {
  const extra: Render[] = []
  const jobs = new Map<Render, Job>()
  let fullPasses = 0

  function jobOf(render: Render) {
    const known = jobs.get(render)
    if (known) return known
    const job: Job = { views: new Set(), out: false, seen: false, dirty: false }
    jobs.set(render, job)
    return job
  }

  function run(render: Render, job: Job) {
    job.dirty = false
    try {
      for (const view of viewsDrawnBy(render)) {
        job.seen = true
        if (view) job.views.add(view)
        else job.out = true
      }
    } catch (reason) {
      failed(reason)
    }
  }

  return {
    /** The render functions, in the order in which they run. */
    extra,
    renderAll(full = false) {
      const all = full || fullPasses < LEARNING
      if (all) fullPasses++
      for (const render of extra) {
        const job = jobOf(render)
        if (all || job.out || !job.seen || [...job.views].some(isShown)) run(render, job)
        else job.dirty = true
      }
    },
    /** Runs what has waited for a view; answers whether anything had. */
    catchUp(view: string) {
      const late = [...jobs].filter(([, { dirty, views }]) => dirty && views.has(view))
      for (const [render, job] of late) run(render, job)
      return late.length > 0
    },
    /** For a look from the console. */
    jobs: () =>
      Array.from(jobs, ([render, { views, ...state }]) => ({
        name: render.name || String(render).slice(0, 40),
        views: [...views],
        ...state,
      })),
  }
}
