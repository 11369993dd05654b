import type { Delivery, MessageRecord, Receipt } from '#packages/contracts/tessary-crypto.ts'

/** One chat as this home holds it, named by its key: "self", a handle or a group’s id. */
export interface ChatFile {
  msgs: KeptMessage[]
  /** The ids of messages deleted here, which never come back. */
  gone?: string[]
}

export interface KeptMessage {
  rec: MessageRecord
  /** When this device kept it. */
  got: number
  /** When it was read here. */
  read?: number
  /** By device id, for a message written here. */
  to?: Record<string, Delivery>
  /** The devices that still have to get a copy. */
  owed?: string[]
}

/** A receipt that couldn’t go yet. */
export interface OwedReceipt extends Receipt {
  to: string
}

/** One of the sends under a frame number. */
export interface InFlight {
  to: string
  at: number
  receipt?: Receipt
}

/** One thing that passed over the link, for the window to show; "mac" is this computer. */
export interface TalkEntry {
  kind:
    | 'request'
    | 'response'
    | 'turn'
    | 'upload-part'
    | 'upload-done'
    | 'events'
    | 'on'
    | 'off'
    | 'message'
    | 'receipt'
    | 'ring'
  from: string
  to: string[]
  /** How many were folded into it; 1 when absent. */
  n?: number
  chat?: string
  message?: string
  who?: string
  ask?: string
  thread?: string
  part?: number
  of?: number
  asked?: string
}
