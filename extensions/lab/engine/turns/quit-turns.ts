import { notBuilt } from '../not-built.ts'

/** Ends the turns that the last engine left at work; gives their experiments. */
export async function quitTurns(): Promise<string[]> {
  return notBuilt('turns that were cut off')
}
