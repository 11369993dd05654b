import { isRecord } from '#packages/contracts'
import { DEFAULT_ORIGIN, SETTINGS_KEY } from '../shared.ts'
import type { FeatureState, Settings } from '../types/feature-state.ts'

export function settingsOf(n: FeatureState): Settings {
  const settings = n.h.settings.get<unknown>(SETTINGS_KEY, undefined)
  return isRecord(settings) ? settings : {}
}

export function writeSettings(n: FeatureState, settings: Settings) {
  n.h.settings.set(SETTINGS_KEY, settings)
}

/** The relay server’s origin. */
export function originOf(n: FeatureState): string {
  return settingsOf(n).origin ?? DEFAULT_ORIGIN
}

/** Whether two addresses are of one relay server. */
export function sameServer(a: string, b: string): boolean {
  const origin = URL.parse(a)?.origin
  return origin !== undefined && origin === URL.parse(b)?.origin
}
