import type { RunView, ThreadLine } from '#packages/programs'
import { notBuilt } from '../../not-built.ts'
import type { OpenAutomation } from '../../types/automations.ts'

/** Throws 404. */
export function openOf(id: string): OpenAutomation {
  return notBuilt('an automation, opened', id)
}

/** The talk with its maker, and what was changed, checked and approved. */
export function talkOf(id: string): ThreadLine[] {
  return notBuilt('the talk with an automation’s maker', id)
}

/** What it did, the newest first; its checks are in the talk. */
export function runsOf(id: string, limit = 20): { runs: RunView[]; more: boolean } {
  return notBuilt('an automation’s runs', id, limit)
}

/** One run with its steps. Throws 404. */
export function runTrace(id: string, run: string): RunView {
  return notBuilt('a run of an automation', id, run)
}
