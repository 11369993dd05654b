import type { ProgramLine, ShownRun } from '#packages/parts/src/program/index.ts'
import { useRead } from '#packages/ui'
import type { OpenAutomation } from '../../engine/automations/open-view.ts'
import { changesInbox } from '../views.ts'

/** An automation with its thread and its latest runs. */
export interface AutomationView extends OpenAutomation {
  thread: ProgramLine[]
  runs: ShownRun[]
}

export function pathOfAutomation(id: string): string {
  return `/inbox/automations/${encodeURIComponent(id)}`
}

export function useAutomation(id: string) {
  return useRead<AutomationView>(
    pathOfAutomation(id),
    (event) => changesInbox(event) || event.kind === 'task',
  )
}
