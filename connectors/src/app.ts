import type { AppRecord, Engine } from '#packages/engine'
import { notHereYet } from './not-here-yet.ts'
import type { Seams, Services } from './types.ts'

/** The connect code’s own app: it mounts between the apps and the connectors. */
export const servicesApp: AppRecord = { id: 'services', prefixes: ['connectors'], functions: [] }

/**
 * The connect code of an engine, made at the first call; that also fills `hooks.connections`. Every
 * call takes in the connector folders that were loaded since.
 */
export function services(_e: Engine): Services {
  return notHereYet('services')
}

/** Takes a flow’s stand-ins for one engine, before `services`. */
export function swap(_e: Engine, _seams: Seams): void {
  notHereYet('swap')
}
