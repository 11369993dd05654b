/** Stands where a room of the shell isn’t built yet; `_with` is what it will need. */
export function notBuilt(what: string, ..._with: unknown[]): never {
  throw new Error(`app: ${what} isn’t built yet`)
}
