/** The body of a function that others import already and that is still being built. */
export function notHereYet(name: string): never {
  throw new Error(`${name} isn’t here yet`)
}
