import { TessaryError } from '#packages/contracts'

/** Stands where a room of 3D isn’t built yet; `_with` is what it will need. */
export function notBuilt(what: string, ..._with: unknown[]): never {
  throw new TessaryError('3D can’t do that yet.', { detail: what, status: 503 })
}
