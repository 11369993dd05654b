import type { FunctionContext, StepHandle } from '#packages/contracts'

/** Work that the run shows as a step, which fails with it. The work itself says when it is done. */
export async function inStep<Result>(
  { run }: Pick<FunctionContext, 'run'>,
  words: string,
  work: (step: StepHandle) => Promise<Result>,
): Promise<Result> {
  const step = run.step(words)
  try {
    return await work(step)
  } catch (error) {
    step.failed()
    throw error
  }
}
