import { TessaryError } from '#packages/contracts'

/** Stands where a room of the Lab isn’t built yet; `_with` is what it will need. */
export function notBuilt(what: string, ..._with: unknown[]): never {
  throw new TessaryError('The Lab can’t do that yet.', { detail: what, status: 503 })
}
