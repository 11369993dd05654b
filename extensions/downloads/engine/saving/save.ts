import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { SaveAnswer, SaveInput } from '../types/calls.ts'

/** Reads the link, writes its record and queues the job that downloads it. */
export async function save(input: SaveInput, ctx: FunctionContext): Promise<SaveAnswer> {
  return notBuilt('save', input, ctx)
}
