import { press } from '../press.ts'
import type { Said } from '../types.ts'
import { refusalOf, saidOf } from './said.ts'

/** The person’s press on one of their providers. */
export function provider(id: string, action: 'refresh' | 'remove' | 'turn_on'): Promise<Said> {
  return press('settings.provider', { action, provider: id }).then(saidOf, refusalOf)
}
