import type { FunctionResult } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { Said } from '../types.ts'

/** The person’s press on one of their providers. */
export async function provider(
  _id: string,
  _what: 'refresh' | 'remove' | 'turn_on',
): Promise<Said> {
  return notHereYet('provider')
}

/** The work of `settings.provider`. */
export async function providerPress(_input: {
  action: 'list' | 'refresh' | 'remove' | 'turn_on'
  provider?: string
}): Promise<FunctionResult> {
  return notHereYet('providerPress')
}
