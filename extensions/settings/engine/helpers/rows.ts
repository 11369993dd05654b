import { notHereYet } from '../not-here-yet.ts'
import type { AgentRow, HelperRow } from '../types.ts'

/** Claude Code, Codex, and the built-in worker, which is ready with an OpenRouter account. */
export async function helpers(_ready: boolean): Promise<HelperRow[]> {
  return notHereYet('helpers')
}

/** The driven helpers, for the rows of the plans. */
export async function agents(): Promise<AgentRow[]> {
  return notHereYet('agents')
}
