import type { AskAnswer, AskFields, RunHandle } from '#packages/contracts'
import { runHandle } from './run-handle.ts'
import type { DispatchDeps } from './types.ts'

/**
 * Asks the person on a run, which waits for the answer: for work that has no context of its own,
 * such as an agent’s tool. With an `id`, an answer that was given before stands.
 */
export async function askOnRun(
  run: string,
  ask: AskFields & { app: string },
  { asks, runs }: Pick<DispatchDeps, 'asks' | 'runs'>,
  { step: show }: Pick<RunHandle, 'step'> = runHandle(run, { runs }),
): Promise<AskAnswer> {
  const raised = asks.add({ ...ask, run }, { keepAnswer: ask.id !== undefined })
  runs.move(run, 'waiting')
  const step = show(ask.title, { state: 'waiting' })
  const answer = await asks.wait(raised.id, run)
  const from = answer.device ? `, from ${answer.device.name}` : ''
  step.done(`${ask.title} ${answer.label}${from}`)
  // A coding helper asks several things at once.
  if (!asks.hasWaiting(run)) runs.goOn(run)
  return answer
}
