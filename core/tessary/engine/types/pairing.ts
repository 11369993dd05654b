import type { DeviceSystem, WebForm, WorkForm } from '#packages/contracts'
import type { ChainDevice, ChainLink, DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import type { Square } from '../square.ts'
import type { Link } from './link.ts'

/** What a new device says of itself. */
export interface OfferAbout {
  form?: WebForm | WorkForm
  system?: DeviceSystem
  browser?: string
}

export interface Offer extends OfferAbout {
  device: DevicePublic
  name: string
  by: 'digits' | 'square' | 'link'
}

/** The one pairing that this computer has open. */
export interface Pairing {
  /** Never sent to the relay; a machine’s is dropped once the pairing is over. */
  secret?: string
  /** Of the secret: the pairing’s only name at the relay. */
  hash: string
  /** Empty where a link is pasted. */
  digits: string
  purpose: 'device'
  /** In milliseconds of the wall clock. */
  until: number
  state: 'open' | 'offered' | 'joined' | 'refused'
  why?: 'there' | 'here' | 'proof' | 'pick'
  /** What a phone reads, which holds the secret. */
  square?: Square
  /** Its link was made here, for another computer. */
  computer?: true
  /** A new computer’s link that was pasted here. */
  link?: { mac: string; text: string }
  /** A container machine joins by it. */
  machine?: true
  offer?: Offer
  /** Four device ids, whose pictures the person picks from. */
  choices?: string[]
  joined?: OfferAbout & { id: string; name: string; kind: 'web' | 'mac' | 'machine' }
}

/** This device’s joining of a handle that has a computer already. */
export interface Joining {
  handle: string
  /** Absent once the joining is over. */
  secret?: string
  hash: string
  state: 'waiting' | 'pasted' | 'joined' | 'refused'
  /** Clears the timer of the next look. */
  timer?: () => void
  busy?: boolean
  /** The computer whose link was pasted here. */
  copied?: { from: string }
  /** The computer that made this machine’s join text. */
  machine?: { from: string }
  /** The computer that this device was offered to; its name may be empty. */
  mac?: DevicePublic & { name: string }
  chain?: readonly ChainLink[]
  /** The number of the link that adds this device. */
  v?: number
  /** Why it ended, in a sentence. */
  why?: string
}

/** This computer’s ask to the phone that began the handle’s list. */
export interface LiteAsk {
  handle: string
  state: 'asked' | 'joined' | 'refused' | 'not-lite'
  /** Absent when no phone can be asked. */
  asked?: AskedPhone
  link?: Link
  /** Once joined: the number of the link that added this device. */
  v?: number
  /** The backup’s key was made here. */
  backup?: true
}

export interface AskedPhone {
  /** The ask’s own id, which the answer names. */
  id: string
  /** The secret of the phone’s work link, when one was pasted. */
  work?: string
  root: ChainDevice
  /** The handle’s list, as last read. */
  chain: readonly ChainLink[]
  /** The number of the frame that last carried the ask. */
  sent?: number
  /** What the phone is called, as its answer says. */
  name?: string
  /** Clears the timer after which the ask goes again. */
  timer?: () => void
  /** Until then, in milliseconds; it grows. */
  waitMs?: number
}
