import { PART_BYTES } from '#packages/contracts'

/* What two or more areas of the app must agree on, and no other device has to know. */

/** The shortest gap between two batches of events to phones. */
export const EVENT_EVERY_MS = 1_000

/** How much of people and chats goes into one frame to a new computer. */
export const ROOM = PART_BYTES

/** The first and the longest wait before the relay is dialled again. */
export const REDIAL = { first: 1_000, most: 60_000 }

/** Between two looks at a pairing that another device has to accept. */
export const POLL_MS = 2_000

/** The relay server, unless the person’s settings name another. */
export const DEFAULT_ORIGIN = 'https://relay.thetessary.example'

/** Where the app’s settings lie in the home’s. */
export const SETTINGS_KEY = 'tessary'

export const KEYCHAIN_ACCOUNT = 'tessary.device'
export const BACKUP_ACCOUNT = 'tessary.backup'
export const PAIRING_ACCOUNT = 'tessary.pairing'
