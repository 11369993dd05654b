/** Stands where this package isn’t built yet. */
export function notBuilt(what: string, ..._with: unknown[]): never {
  throw new Error(`packages/compute-providers: ${what} isn’t built yet`)
}
