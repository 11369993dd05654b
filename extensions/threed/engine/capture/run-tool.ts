import type { RunResult } from '#packages/sandbox'
import { notBuilt } from '../not-built.ts'
import type { MacTool } from '../types/capture.ts'

export interface ToolRun {
  tool: MacTool
  /** Where it was built. */
  path: string
  args: string[]
  /** The only places that it may write to and read from, beside its own. */
  write: string[]
  read: string[]
  scratch: string
  timeoutMs: number
  signal?: AbortSignal
  onLine?(line: string): void
}

/** Runs a tool of this Mac behind a wall, without connections. */
export async function runTool(run: ToolRun): Promise<RunResult> {
  return notBuilt('runTool', run)
}
