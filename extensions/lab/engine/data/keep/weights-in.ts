import { notBuilt } from '../../not-built.ts'

/** The paths of weights and saved models in a place, the newest first. */
export async function weightsIn(pile: string): Promise<string[]> {
  return notBuilt('the models of a place', pile)
}
