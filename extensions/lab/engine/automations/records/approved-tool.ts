import type { FunctionResult } from '#packages/contracts'
import { notBuilt } from '../../not-built.ts'

/** Undefined lets an automation’s call use a tool, or write in "documents"; else the call answers this. */
export function approvedTool(run: string, tool: string): FunctionResult | undefined {
  return notBuilt('what an approval lets an automation use', run, tool)
}
