import { inTurn } from '#packages/contracts'
import { compute } from '../state/compute.ts'

/** Work on one machine, after the last: two starts at once would leave a hand that nobody reads. */
export function inMachineTurn<Answer>(id: string, work: () => Promise<Answer>): Promise<Answer> {
  const { turns } = compute()
  const turn = turns.get(id) ?? inTurn()
  turns.set(id, turn)
  return turn(work)
}
