import { notHereYet } from '../not-here-yet.ts'
import type { OwnConnectors, OwnConnectorsNeed } from '../types.ts'

/** The MCP servers and APIs that the person connects themselves. */
export function ownConnectors(_services: OwnConnectorsNeed): OwnConnectors {
  return notHereYet('ownConnectors')
}
