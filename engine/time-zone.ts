import { readlinkSync } from 'node:fs'
import type { Engine } from '#packages/engine'

const LOCAL = '/etc/localtime'

/**
 * Follows the computer to another time zone: Node reads it once, and the engine may run for weeks.
 * One that the person set for this process stays.
 */
export function followTimeZone(e: Pick<Engine, 'every' | 'log'>) {
  const look = zoneLook({ env: process.env, link: LOCAL })
  if (!look) return
  e.every(60_000, 'engine: reading the time zone', () => {
    const zone = look()
    if (zone) e.log(`engine: this computer’s time is that of ${zone} now`)
  })
}

/** Sets the zone that the computer has now, and answers it when it is another. */
export function zoneLook({ env, link }: { env: NodeJS.ProcessEnv; link: string }) {
  if (env.TZ) return undefined
  let zone = zoneAt(link)
  return () => {
    const current = zoneAt(link)
    if (!current || current === zone) return undefined
    zone = current
    env.TZ = current
    return current
  }
}

/** "Europe/Berlin"; undefined where the system keeps it in another way. */
function zoneAt(link: string) {
  try {
    return /zoneinfo[^/]*\/(.+)$/.exec(readlinkSync(link))?.[1]
  } catch {
    return undefined
  }
}
