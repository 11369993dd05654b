import { inbox } from '../bound.ts'
import { findItemsWith } from '../items/item-from.ts'
import { onKept } from '../looks/kept.ts'
import { approvedCall, itemOfCall } from './acting/going-runs.ts'
import { raise } from './acting/raise.ts'

/** Joins the automations to the looks, to the calls that name messages, and to the asks. */
export function startAutomations() {
  const { hooks } = inbox().e
  onKept(raise)
  findItemsWith(itemOfCall)
  const others = hooks.approved
  hooks.approved = (fn, input, caller) =>
    approvedCall(fn, caller) || (others?.(fn, input, caller) ?? false)
}
