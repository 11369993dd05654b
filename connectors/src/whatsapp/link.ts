import { membersNotHereYet } from '../not-here-yet.ts'
import type { WhatsappLink, WhatsappOptions } from '../types.ts'

export function whatsappLink(_options: WhatsappOptions): WhatsappLink {
  return membersNotHereYet('whatsappLink')
}
