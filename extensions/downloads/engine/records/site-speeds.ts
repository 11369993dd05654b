import { downloads } from '../state/downloads.ts'

const SPEEDS = 'speeds'

/** Bytes per second, as the site sent the last download. */
export function speedOf(site: string): number | undefined {
  return downloads().state.get<Record<string, number>>(SPEEDS, {})[site]
}

export function rememberSpeed(site: string, speed: number) {
  const { state } = downloads()
  const speeds = state.get<Record<string, number>>(SPEEDS, {})
  state.set(SPEEDS, { ...speeds, [site]: Math.round(speed) })
}
