import type { AutomationRun } from '#packages/programs'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxAutomation, InboxItem } from '../types.ts'

export interface ExecuteOptions {
  check: boolean
  item?: InboxItem
  /** The item as its event’s fields. */
  fields?: Record<string, unknown>
  /** "gmail.mail" */
  event?: string
  by: string
  backlog?: boolean
  /** The run that a check run hangs under. */
  parent?: string
}

export function execute(
  _automation: InboxAutomation,
  _options: ExecuteOptions,
): Promise<AutomationRun> {
  return notHereYet('execute')
}
