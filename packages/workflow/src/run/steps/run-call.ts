import { messageOf } from '#packages/contracts'
import { own } from '../../graph.ts'
import { outcomeText } from '../text.ts'
import type { CallOutcome, RunWorld, StepEnd } from '../types.ts'
import { type RunUnderWay, STOPPED } from '../under-way.ts'

/** Calls a function of the run’s world. It never throws. */
export async function runCall(
  name: string,
  args: Record<string, unknown>,
  { options: { world }, stopped }: RunUnderWay,
): Promise<StepEnd> {
  if (!own(world.functions, name)) {
    return { ended: 'failed', reason: `there is no function ${name}` }
  }
  // An outlet may have waited for the person, who stopped the run meanwhile.
  if (stopped()) return { ended: 'skipped', reason: STOPPED }
  try {
    return callEnd(await world.run(name, args))
  } catch (error) {
    return { ended: 'failed', reason: messageOf(error) }
  }
}

/** Whether a function does more than read; one that isn’t there does nothing. */
export function changesThings({ functions }: RunWorld, name: string): boolean {
  return own(functions, name)?.changes === true
}

function callEnd(outcome: CallOutcome): StepEnd {
  const cost = Number.isFinite(outcome.cost) ? outcome.cost : 0
  if (outcome.ok) {
    return {
      ended: 'done',
      data: outcome.data,
      text: outcomeText(outcome),
      cost,
      made: outcome.made,
    }
  }
  return { ended: outcome.refused ? 'refused' : 'failed', reason: outcome.error, cost }
}
