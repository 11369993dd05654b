import { present } from '../present.ts'

/** How far a copy of a message came on one device. */
export interface Delivery {
  /** The handle of the device’s person. */
  who: string
  state: 'going' | 'reached' | 'read'
  /** When that was learnt. */
  at: number
}

export interface MarksInput {
  /** By device id. */
  to: Readonly<Record<string, Delivery>>
  /** The chat is the person’s own. */
  self: boolean
  me: string
  /** The devices that a copy is still owed to. */
  owed: readonly string[]
  /** Whether the relay last said that the device is off. */
  off: (device: string) => boolean
}

export interface Mark {
  /** A handle; in one’s own chat a device’s id. */
  id: string
  /** "has" it came, "held" it waits until a device is on. */
  state: 'read' | 'has' | 'held' | 'going'
  at?: number
}

export interface Marks {
  /** One tick, two, or two that say it was read. */
  look: 'one' | 'two' | 'read'
  rows: Mark[]
}

/** The delivery marks under a message written here; nothing when it went to nobody. */
export function marksOf({ to, self, me, owed, off }: MarksInput): Marks | undefined {
  const copies = Object.entries(to).map(([device, { who, state, at }]) => {
    return { device, who, state, at, held: owed.includes(device) && off(device) }
  })
  const byRow = self
    ? Map.groupBy(copies, ({ device }) => device)
    : Map.groupBy(
        copies.filter(({ who }) => who !== me),
        ({ who }) => who,
      )
  const rows = [...byRow].map(([id, copiesOfRow]) => markOf(id, copiesOfRow))
  if (rows.length === 0) return undefined
  return { look: lookOf(rows), rows }
}

interface Copy extends Pick<Delivery, 'state' | 'at'> {
  held: boolean
}

/** A person has or read what any of their devices has or read, since the earliest did. */
function markOf(id: string, copies: readonly Copy[]): Mark {
  const read = copies.filter(({ state }) => state === 'read')
  if (read.length > 0) return present({ id, state: 'read', at: earliest(read) })
  const reached = copies.filter(({ state }) => state === 'reached')
  if (reached.length > 0) return present({ id, state: 'has', at: earliest(reached) })
  const allHeld = copies.every((copy) => copy.state === 'going' && copy.held)
  return { id, state: allHeld ? 'held' : 'going' }
}

function earliest(copies: readonly Copy[]): number | undefined {
  return Math.min(...copies.map(({ at }) => at)) || undefined
}

function lookOf(rows: readonly Mark[]): Marks['look'] {
  if (rows.every(({ state }) => state === 'read')) return 'read'
  return rows.some(({ state }) => state === 'read' || state === 'has') ? 'two' : 'one'
}
