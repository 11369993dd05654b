/** The body of a function that others import already and that is still being built. */
export function notHereYet(name: string): never {
  throw new Error(`${name} isn’t here yet`)
}

/** Stands for something with members, each of which fails only when it is called. */
export function membersNotHereYet<Members extends object>(name: string): Members {
  return new Proxy({} as Members, {
    get: (_, member) => () => notHereYet(`${name}.${String(member)}`),
  })
}
