import type { Caller } from '#packages/contracts'
import { settings } from '../bound.ts'
import type { Said } from '../types.ts'
import { refusalOf, saidOf } from './said.ts'

const PRESS: Caller = { origin: 'button', user: true }

/** The person’s press on one of their providers. */
export async function provider(id: string, what: 'refresh' | 'remove' | 'turn_on'): Promise<Said> {
  const input = { action: what, provider: id }
  return settings().e.dispatch('settings.provider', input, PRESS).then(saidOf, refusalOf)
}
