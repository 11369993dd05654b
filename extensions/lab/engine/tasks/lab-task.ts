import type { Caller, FunctionContext, FunctionResult } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { LabTaskInput } from '../types/tasks.ts'

/** What `lab.task` does: all refusals come before anything is made, and the long work goes on after it. */
export async function labTask(input: LabTaskInput, ctx: FunctionContext): Promise<FunctionResult> {
  return notBuilt('asking the Lab', input, ctx)
}

/**
 * The next message of an experiment, from a phone: its turn only reads, answers and shows cards. Throws 400
 * where the words would drive more than that.
 */
export async function messageFromPhone(
  experiment: string,
  { text, files }: { text: string; files?: string[] },
  caller: Caller,
): Promise<FunctionResult> {
  return notBuilt('a message from a phone', experiment, text, files, caller)
}
