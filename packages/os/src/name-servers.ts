import { lookup } from 'node:dns/promises'

/** Gives the addresses of a name; throws when it has none. */
export type Resolver = (name: string) => Promise<string[]>

/** Who tells the addresses of names: one source in a process, as with the clock. */
export const NameServers = nameServers(async (name) =>
  (await lookup(name, { all: true })).map(({ address }) => address),
)

function nameServers(system: Resolver) {
  let current = system
  return {
    addressesOf: (name: string) => current(name),
    /** Has `resolver` answer for every name; null puts the system’s own back. */
    use(resolver: Resolver | null) {
      current = resolver ?? system
    },
  }
}
