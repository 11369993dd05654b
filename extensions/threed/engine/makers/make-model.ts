import { notBuilt } from '../not-built.ts'
import type { MadeModel, TaskInput, ThreedMaker } from '../types/makers.ts'

export interface ModelOptions {
  signal: AbortSignal
  maker: ThreedMaker
  /** Told the task’s UUID before it is sent, and nothing when Runware refuses it. */
  onTask(uuid: string | undefined): void
}

/** Sends a 3D task and waits for its model. Throws `NotServed`, `ModelLost` or Runware’s refusal. */
export async function makeModel(
  key: string,
  input: TaskInput,
  options: ModelOptions,
): Promise<MadeModel> {
  return notBuilt('makeModel', key, input, options)
}
