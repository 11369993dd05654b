import type { Engine } from '#packages/engine'
import { defineStorage, rows } from '#packages/store'
import { notHereYet } from './not-here-yet.ts'
import type { ConnectionRow, OwnConnector } from './types.ts'

export const connectorsStorage = defineStorage({
  id: 'connectors',
  kind: 'package',
  data: { connectors_services: rows<ConnectionRow>('state', 'connector') },
})

export const ownStorage = defineStorage({
  id: 'own',
  kind: 'connector',
  data: { own_connectors: rows<OwnConnector>('kind') },
})

export const storages = [connectorsStorage, ownStorage]

/** The folder of WhatsApp’s session, which its connector declares where it is loaded. */
export function whatsappFolder(_e: Engine): string {
  return notHereYet('whatsappFolder')
}
