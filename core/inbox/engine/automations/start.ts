import { maker as agent } from '../../agent/automations/maker.ts'
import { inbox } from '../bound.ts'
import { findItemsWith } from '../items/item-from.ts'
import { onKept, onLooked } from '../looks/kept.ts'
import { catchUp } from './acting/catch-up.ts'
import { itemOfCall } from './acting/item-of-call.ts'
import { askAgain, tellAutomations } from './acting/tell-automations.ts'
import { maker } from './maker/maker.ts'
import { tidyAutomations } from './remove.ts'

const CATCH_UP = 'inbox.catch-up'

/** Joins the automations to the looks, to calls that name messages and to ended jobs. */
export function startAutomations() {
  const { background, computer, flow, jobs } = inbox().e
  tidyAutomations()
  onKept(tellAutomations)
  onLooked(askAgain)
  findItemsWith(itemOfCall)
  background.onWake(agent.name, (wake) => maker().wake(wake))
  // A recorded day is played back without them.
  if (flow) return
  // As a job, since the connectors, which say what an event is, start later.
  computer.onceOwn(() => {
    jobs.handle(CATCH_UP, catchUp, { alongside: true })
    jobs.add({ id: CATCH_UP, app: 'inbox', kind: CATCH_UP })
  })
}
