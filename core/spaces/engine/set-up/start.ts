import type { FunctionContext } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'

export interface SetUp {
  task: string
  session: string
  open: string
  /** The automation’s name. */
  name: string
  /** The want went to the turn that works on it already. */
  steered?: true
}

/** Has the agent write a new automation, or with `name` change one. Answers once it has begun. */
export async function startSetUp(
  _ctx: FunctionContext,
  _space: string,
  _want: string,
  _worker: Worker,
  _options?: { name?: string; files?: string[] },
): Promise<SetUp> {
  return notHereYet('startSetUp')
}
