import { notHereYet } from '../not-here-yet.ts'
import type { AppSettings } from '../types.ts'

export async function appSettings(): Promise<AppSettings> {
  return notHereYet('appSettings')
}

/** Passes over what can’t be used. */
export async function setAppSettings(_body: Record<string, unknown>): Promise<void> {
  notHereYet('setAppSettings')
}
