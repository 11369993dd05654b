import { notHereYet } from './not-here-yet.ts'
import type { Workflows, WorkflowsDeps } from './types.ts'

/** The automations of one engine. */
export function workflows(_deps: WorkflowsDeps): Workflows {
  return notHereYet('workflows')
}
