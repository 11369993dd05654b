import { blocked } from '#packages/contracts'

/** Only Inbox reaches WhatsApp so far. */
export const notYet = () =>
  blocked('WhatsApp can’t be connected yet.', 'Nothing to do for now: it comes in a later version.')
