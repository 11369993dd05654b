import { startAutomations } from './automations/start.ts'
import { spaces } from './bound.ts'

const READ_NEW = 'spaces.read-new'

/** Makes Spaces work in its engine. Wired up as its parts arrive. */
export function start() {
  const { e, core } = spaces()
  // As a job, since the connectors, which read them, start later.
  e.jobs.handle(READ_NEW, core.readNew, { alongside: !e.flow })
  e.jobs.add({ id: READ_NEW, app: 'spaces', kind: READ_NEW })
  startAutomations()
}
