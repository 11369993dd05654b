import { notHereYet } from '../not-here-yet.ts'
import type { WhatsappLibrary } from '../types.ts'

/** The real library, loaded on first use. */
export async function loadWhatsapp(): Promise<WhatsappLibrary> {
  return notHereYet('loadWhatsapp')
}
