import { notHereYet } from './not-here-yet.ts'
import type { HelperDriver, HelperId } from './types.ts'

/** Stands for a driver that is still being built: its helper is on no computer. */
export function driverNotHereYet(id: HelperId, name: string): HelperDriver {
  const missing = () => notHereYet(`the driver of ${name}`)
  return {
    ID: id,
    NAME: name,
    MODELS: [],
    where: () => undefined,
    ownBin: missing,
    detect: async () => ({ state: 'not_installed' }),
    login: missing,
    takes: async () => missing(),
    start: missing,
    resumeLater: missing,
    say: missing,
    stop: () => ({ stopped: false, why: `${name} isn’t working on anything now.` }),
    idle: async () => missing(),
    useTap() {},
  }
}
