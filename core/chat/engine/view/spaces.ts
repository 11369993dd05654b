import type { ChatEntry } from '#packages/agent'
import type { ChatItem } from './types.ts'

interface Move {
  exchange: number
  item: ChatItem
}

/** The spaces that joined a chat and left it, in order. */
export function movesOf(entries: readonly ChatEntry[]): Move[] {
  const names = new Map<string, string>()
  return entries.flatMap((entry): Move[] => {
    if (entry.kind !== 'unlock' && entry.kind !== 'lock') return []
    if (entry.kind === 'unlock' && entry.refreshed) return []
    const { kind, exchange, space: id, text } = entry
    const name = (kind === 'lock' && names.get(id)) || text || id
    names.set(id, name)
    const did = kind === 'unlock' ? 'joined' : 'left'
    return [{ exchange, item: { kind: 'space', space: { id, name }, did } }]
  })
}
