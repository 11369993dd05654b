import { lab } from '../state/lab.ts'

/** The function that automations’ runs name. */
export const AUTOMATION = 'lab.automation'

/**
 * Whether an automation of the Lab did it, however many calls and turns lie between, and also when its
 * own run has ended: else one that starts experiments and hears of their ends would call itself for ever.
 */
export function ownRun(run: string): boolean {
  const { runs } = lab().e
  return runs.findUp(run, (id) => runs.get(id)?.function === AUTOMATION || undefined) ?? false
}
