import { isRecord } from '../is-record.ts'

/** What the relay answers, with a 409, when another pairing has the same digits. */
export const PAIR_DIGITS_TAKEN = 'those digits are in use'

/** The relay’s word on a pairing that this device began. */
export type PairNews = { hash: string; pair: 'refused' } | PairOffer

/** A new device offers itself. What it says of itself is unchecked. */
export interface PairOffer {
  hash: string
  pair: 'offered'
  name: string
  device: { id: string; signPub: string; sealPub: string }
  by?: unknown
  /** Absent when its person typed the digits. */
  proof?: unknown
  form?: unknown
  system?: unknown
  browser?: unknown
}

export function isPairNews(value: unknown): value is PairNews {
  if (!isRecord(value) || typeof value.hash !== 'string') return false
  if (value.pair === 'refused') return true
  const { device, name, pair } = value
  return (
    pair === 'offered' &&
    typeof name === 'string' &&
    isRecord(device) &&
    [device.id, device.signPub, device.sealPub].every((text) => typeof text === 'string')
  )
}

/** The relay’s word that one of the person’s own devices came or went. */
export interface Presence {
  presence: string
  on: boolean
}

export function isPresence(value: unknown): value is Presence {
  return isRecord(value) && typeof value.presence === 'string' && typeof value.on === 'boolean'
}

/** The relay’s word that a frame of this device didn’t arrive. */
export interface Dropped {
  /** The frame’s number. */
  dropped: number
  /** The addressee is off, or this device sends too much. */
  reason: 'off' | 'rate'
}

export function isDropped(value: unknown): value is Dropped {
  return (
    isRecord(value) &&
    Number.isSafeInteger(value.dropped) &&
    (value.reason === 'off' || value.reason === 'rate')
  )
}
