import type { ThreadItem } from '../items.ts'

export interface TurnItem {
  /** Stays the same while the item grows, and when a reply that streamed is whole. */
  key: string
  item: ThreadItem
  /** Of a space that joined and is still there. */
  inForce?: true
}

/** Something asked for, with what came of it. */
export interface Turn {
  key: string
  items: TurnItem[]
}

/** Cuts a thread into turns, which are drawn, and left undrawn, each by itself. */
export function turnsOf(items: readonly ThreadItem[]): Turn[] {
  const lastMoves = new Map(
    items.flatMap((item) => (item.kind === 'space' ? [[item.space.id, item] as const] : [])),
  )
  const keys = new Map<string, number>()
  const turns: Turn[] = []
  let current: { turn?: Turn; n?: number } = {}

  for (const item of items) {
    const name = nameOf(item)
    const times = keys.get(name) ?? 0
    keys.set(name, times + 1)
    const key = times === 0 ? name : `${name}~${times}`

    const asks = item.kind === 'me' && !item.steer
    const other = item.turn !== undefined && current.n !== undefined && item.turn !== current.n
    if (!current.turn || asks || other) {
      current = { turn: { key, items: [] } }
      if (current.turn) turns.push(current.turn)
    }
    current.n ??= item.turn
    const stays = item.kind === 'space' && item.did === 'joined' && lastMoves.get(item.space.id)
    current.turn?.items.push(stays === item ? { key, item, inForce: true } : { key, item })
  }
  return turns
}

/** Whether a turn would be drawn as it is. */
export function isSame(one: Turn, other: Turn): boolean {
  return (
    one.items.length === other.items.length &&
    one.items.every(({ item, inForce }, at) => {
      const match = other.items[at]
      return match?.item === item && match.inForce === inForce
    })
  )
}

function nameOf(item: ThreadItem): string {
  switch (item.kind) {
    case 'me':
      return `me-${item.at}`
    case 'story':
    case 'change':
      return `${item.kind}-${item.id}`
    case 'work':
      return `work-${item.work.id}`
    case 'ask':
      return `ask-${item.ask.id}`
    case 'reply':
      return item.anchor ?? `r-${item.turn ?? 'live'}`
    case 'failed':
      return item.anchor
    default:
      return `${item.kind}-${item.turn ?? ''}`
  }
}
