export interface OrganisationEvents {
  /** The part that an edit changed. */
  change: 'struct' | 'links' | 'roles' | 'secs' | 'devices' | 'orgs'
  scopechange: { scope: string; was: string | null }
  /** The person whose view now shows. */
  viewer: string
  orgchange: { id: string; was: string }
}

type Handler<Payload> = (payload: Payload) => void

/** A handler that fails stops neither the others nor the edit that raised the event. */
export function createEvents(report: (reason: unknown) => void) {
  const handlers: { [Name in keyof OrganisationEvents]: Handler<OrganisationEvents[Name]>[] } = {
    change: [],
    scopechange: [],
    viewer: [],
    orgchange: [],
  }
  return {
    on<Name extends keyof OrganisationEvents>(name: Name, handler: Handler<OrganisationEvents[Name]>) {
      handlers[name].push(handler)
    },
    emit<Name extends keyof OrganisationEvents>(name: Name, payload: OrganisationEvents[Name]) {
      for (const handler of [...handlers[name]]) {
        try {
          handler(payload)
        } catch (reason) {
          report(reason)
        }
      }
    },
  }
}
