import { systemOf } from '#packages/os'
import type { FeatureState } from '../types/feature-state.ts'
import { settingsOf } from './settings.ts'
import { log } from './told.ts'

/** What keeps a computer awake as long as it runs; nothing does on Windows. */
const KEEPS_AWAKE: Record<string, [command: string, ...args: string[]] | undefined> = {
  mac: ['caffeinate', '-s'],
  linux: ['systemd-inhibit', '--what=sleep', 'sleep', 'infinity'],
}

/** Keeps the computer awake while the link is up, if the person wants that. */
export function keepAwake(n: FeatureState) {
  const want = n.started && settingsOf(n).awake === true && n.link?.isOpen() === true
  if (want && !n.awake) {
    const [command, ...args] = KEEPS_AWAKE[systemOf(process.platform)] ?? []
    if (!command) return
    const keeper = n.sw.start(command, args)
    n.awake = keeper
    log(n, 'staying awake')
    void keeper.done?.then(() => {
      if (n.awake === keeper) log(n, `nothing keeps this computer awake: ${command} ended`)
    })
  } else if (!want && n.awake) {
    n.awake.stop()
    n.awake = undefined
    log(n, 'no longer staying awake')
  }
}
