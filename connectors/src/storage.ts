import { join } from 'node:path'
import type { Engine } from '#packages/engine'
import { defineStorage, rows } from '#packages/store'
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

const whatsappStorage = defineStorage({ id: 'whatsapp', kind: 'connector', own: ['session'] })

/** The folder of WhatsApp’s session, which its connector declares where it is loaded. */
export function whatsappFolder(e: Engine): string {
  // The library writes files, and the paths of a home in memory are those of a real one.
  if (e.store.memory) return join(e.store.paths.temp, 'whatsapp')
  const declared = e.store.declared().find(({ id }) => id === whatsappStorage.id)
  return e.store.open(declared ?? whatsappStorage).files.own('session').root
}
