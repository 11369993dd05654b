import type { Engine } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'
import type { Catalogue, ConnectCode, Seams } from '../types.ts'

/** Makes the connect code of an engine, with every reach outside as it is unless swapped. */
export function makeServices(_e: Engine, _catalogue: Catalogue, _seams: Seams = {}): ConnectCode {
  return notHereYet('makeServices')
}
