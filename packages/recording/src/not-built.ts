/** Stands where a room isn’t built yet; `_with` is what it will need. */
export function notBuilt(what: string, ..._with: unknown[]): never {
  throw new Error(`Recording can’t do that yet: ${what}`)
}
