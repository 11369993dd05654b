import { changedBetween } from '../snapshots/snapshots.ts'
import type { PlaceState } from '../snapshots/stage.ts'

type Holding = Pick<PlaceState, 'tree' | 'big'>

/** The paths that differ between two states of a place, files too big for snapshots included. */
export async function whatChanged(pile: string, from: Holding, to: Holding): Promise<string[]> {
  const small = from.tree === to.tree ? [] : await changedBetween(pile, from.tree, to.tree)
  const big = Object.keys({ ...from.big, ...to.big }).filter(
    (path) => from.big[path] !== to.big[path],
  )
  const paths = new Set([...small, ...big])
  paths.delete('.gitignore')
  return [...paths].sort()
}
