import { go } from '#packages/ui'
import type { MineView } from '../../engine/types/mine.ts'
import { placeOf } from '../places.ts'
import { lookAgain, useMine } from '../views.ts'

/** Follows an extension to the place of its new id, once it has that. */
export function useRename({ id }: Pick<MineView, 'id'>) {
  const mine = useMine()
  return async (renaming: Promise<MineView>) => {
    const next = await renaming
    if (next.id === id) return
    await lookAgain(mine)
    go(placeOf(next.id))
  }
}
