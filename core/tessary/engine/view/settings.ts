import { badInput } from '#packages/contracts'
import { settingsOf, writeSettings } from '../device/settings.ts'
import { reconcile, redial } from '../link/reconcile.ts'
import { DEFAULT_ORIGIN } from '../shared.ts'
import type { FeatureState, Settings } from '../types/feature-state.ts'

/** Changes those of the app’s settings that are given. */
export function changeSettings(n: FeatureState, given: Record<string, unknown>) {
  const { awake, receipts, origin, ...others } = settingsOf(n)
  const server = given.origin === undefined ? origin : originIn(given.origin)
  const silent = given.receipts === undefined ? receipts === false : given.receipts === false
  const settings: Settings = {
    ...others,
    ...(given.awake === undefined
      ? awake !== undefined && { awake }
      : { awake: given.awake === true }),
    ...(silent && { receipts: false }),
    ...(server && { origin: server }),
  }
  writeSettings(n, settings)
  if (server === origin) reconcile(n)
  else redial(n)
}

/** Of a typed address, the server alone. Nothing typed means the usual server. */
function originIn(typed: unknown): string | undefined {
  const text = typeof typed === 'string' ? typed.trim() : ''
  if (!text) return undefined
  const url = URL.parse(text)
  if (!url) throw badInput(`The server’s address is a web address, like ${DEFAULT_ORIGIN}`)
  if (!/^https?:$/.test(url.protocol)) {
    throw badInput('The server’s address starts with https://.')
  }
  return url.origin
}
