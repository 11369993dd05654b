import { perEngine } from '#packages/engine'
import { isLocalHost } from '#packages/os'
import { downloads } from '../state/downloads.ts'

const STAYS_MS = 10 * 60_000

/** When hosts were seen to lie outside. */
const outside = perEngine(() => new Map<string, number>())

/**
 * Whether a link leads to this computer or its own network. A host that lay outside stays there for
 * ten minutes: else its owner could have it lead here between the look at a stranger’s link and the
 * reading of it.
 */
export async function inOwnNetwork(link: string): Promise<boolean> {
  const host = URL.parse(link)?.hostname
  if (!host) return false
  const now = downloads().e.store.now()
  const hosts = outside()
  for (const [name, at] of hosts) if (now - at > STAYS_MS) hosts.delete(name)
  if (hosts.has(host)) return false
  if (await isLocalHost(host)) return true
  hosts.set(host, now)
  return false
}
