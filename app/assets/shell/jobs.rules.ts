// When render functions run: those of a hidden view wait until it is shown.

type Render = () => void

interface Job {
  /** The views that it draws into. Empty: it runs at every drawing. */
  views: Set<string>
  isDirty: boolean
}

interface Surroundings {
  isShown(view: string): boolean
  /** The organisation being viewed isn't the one whose records the screens show. */
  isAway(): boolean
  /** Runs the function and answers the views it drew into. */
  viewsDrawnBy(render: Render): Iterable<string>
  failed(reason: unknown): void
}

const SHOWN_AWAY = ['org', 'settings']

export function createJobs({ isShown, isAway, viewsDrawnBy, failed }: Surroundings) {
  const extra: Render[] = []
  const homes = new WeakMap<Render, string>()
  const jobs = new Map<Render, Job>()
  let isFirst = true

  function jobOf(render: Render) {
    const known = jobs.get(render)
    if (known) return known
    const home = homes.get(render)
    const job: Job = { views: new Set(home ? [home] : []), isDirty: true }
    jobs.set(render, job)
    return job
  }

  function run(render: Render, job: Job) {
    job.isDirty = true
    const waitsForHome = job.views.size > 0 && !SHOWN_AWAY.some((view) => job.views.has(view))
    if (waitsForHome && isAway()) return
    job.isDirty = false
    try {
      const drawn = viewsDrawnBy(render)
      if (job.views.size) for (const view of drawn) if (view) job.views.add(view)
    } catch (reason) {
      failed(reason)
    }
  }

  return {
    extra,
    add(render: Render, view: string) {
      if (view) homes.set(render, view)
      extra.push(render)
    },
    renderAll(full = false) {
      const all = full || isFirst
      isFirst = false
      for (const render of extra) {
        const job = jobOf(render)
        if (all || !job.views.size || [...job.views].some(isShown)) run(render, job)
        else job.isDirty = true
      }
    },
    /** Runs what has waited for a view. */
    catchUp(view: string) {
      for (const [render, job] of jobs) if (job.isDirty && job.views.has(view)) run(render, job)
    },
  }
}
