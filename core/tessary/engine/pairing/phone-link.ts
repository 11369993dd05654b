import { joinLink } from '#packages/contracts'
import { deviceOf } from '../device/records.ts'
import { originOf } from '../device/settings.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** The link that a phone joins by, which this computer shows as a square. */
export function phoneLink(n: FeatureState, secret: string): string {
  return joinLink(originOf(n), secret, deviceOf(n)?.id ?? '')
}
