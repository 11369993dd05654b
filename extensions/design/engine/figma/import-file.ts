import type { FunctionResult } from '#packages/contracts'

/** Brings the frames in and answers the card; a failure is on the design before it is thrown. */
export async function importFile(_project: string, _run?: string): Promise<FunctionResult> {
  throw new Error('not here yet')
}
