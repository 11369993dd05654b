import { maker } from '../../agent/automations/maker.ts'
import { inbox } from '../bound.ts'
import { findItemsWith } from '../items/item-from.ts'
import { onKept } from '../looks/kept.ts'
import { approvedCall, itemOfCall } from './acting/going-runs.ts'
import { tellAutomations } from './acting/tell-automations.ts'
import { wakeMaker } from './maker/start-turn.ts'
import { tidyAutomations } from './remove.ts'

/** Joins the automations to the looks, to calls that name messages, to asks and to ended jobs. */
export function startAutomations() {
  const { background, hooks } = inbox().e
  tidyAutomations()
  onKept(tellAutomations)
  findItemsWith(itemOfCall)
  const others = hooks.approved
  hooks.approved = (fn, input, caller) =>
    approvedCall(fn, caller) || (others?.(fn, input, caller) ?? false)
  background.onWake(maker.name, wakeMaker)
}
