import { useMemo, useState } from 'react'
import type { TalkTurn } from '#packages/agent/src/inside/types.ts'
import { type TalkShown, talkItems } from './talk-items.ts'

/** The turns as items of a thread. A turn that didn’t change keeps its own, and isn’t drawn again. */
export function useTalkItems(turns: readonly TalkTurn[] = []): TalkShown {
  const [known] = useState(() => new WeakMap<TalkTurn, { isLast: boolean; shown: TalkShown }>())
  return useMemo(() => {
    const all = turns.map((turn, at) => {
      const isLast = at === turns.length - 1
      const before = known.get(turn)
      if (before?.isLast === isLast) return before.shown
      const items = talkItems(turn, at + 1, isLast)
      known.set(turn, { isLast, shown: items })
      return items
    })
    return { items: all.flatMap(({ items }) => items), made: all.flatMap(({ made }) => made) }
  }, [turns, known])
}
