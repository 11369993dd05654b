import { present } from '#packages/contracts'
import { type LookResult, Refused } from '#packages/engine'
import type { Catalogue, ServiceDef } from '../types.ts'
import { LOOKS } from './looks/looks.ts'
import { SERVICES } from './services.ts'
import { NOT_YET, WAYS } from './ways.ts'

/** In letters; a longer name of an account is cut. */
const NAME_MOST = 200

/** The services known without a folder, to which connector folders are added. */
export function catalogue(now: () => number): Catalogue {
  const withFolder = new Map<string, ServiceDef>()
  const shipped = new Map(SERVICES.map((service) => [service.id, service]))
  const ways = new Map(Object.entries(WAYS))
  const looks = new Map(Object.entries(LOOKS))
  const reasons = new Map(Object.entries(NOT_YET))

  const all: Catalogue = {
    // Those with a folder come first: they do more than keep a key.
    list: () => [...new Map([...withFolder, ...shipped, ...withFolder]).values()],
    defOf: (service) => withFolder.get(service) ?? shipped.get(service),
    nameOf: (service) => all.defOf(service)?.name,
    addWords({ logo: _, prefixes: __, ...words }, offers) {
      withFolder.set(words.id, { ...words, spaces: offers })
    },

    addWays(service, given) {
      ways.set(
        service,
        given.map(({ stores: _, look: __, ...way }) => way),
      )
    },
    waysOf: (service) => ways.get(service) ?? [],
    wayOf(service, id) {
      const own = all.waysOf(service)
      return id === undefined ? own[0] : own.find((way) => way.id === id)
    },
    notYetOf(service) {
      if (all.waysOf(service).length) return undefined
      return reasons.get(service) ?? `${all.nameOf(service) ?? service} can’t be connected yet.`
    },

    addLook: (service, look) => void looks.set(service, look),
    canCheck: (service) => looks.has(service),
    async check(service, key, context) {
      const look = looks.get(service)
      if (!look) return { ok: true }
      const credentials = typeof key === 'string' ? { token: key } : key
      try {
        const answer = await look(credentials, { ...context, now: context.now ?? now() })
        const { who, account } = answer
        return present({ ...answer, who: nameIn(who), account: nameIn(account) })
      } catch (error) {
        return failure(error)
      }
    },
  }
  return all
}

/** It names rows and keys from here on, and a service may answer anything in its place. */
function nameIn(said: unknown) {
  return typeof said === 'string' && said.trim() ? said.slice(0, NAME_MOST) : undefined
}

function failure(error: unknown): LookResult {
  return { ok: false, error: error instanceof Refused ? 'wrong_key' : 'offline' }
}
