import { macNamesOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { recordOf } from './records.ts'

/** What the computer is called that signed this one in, when it said something of its backups. */
export function handedBy(n: FeatureState): string | undefined {
  const { handed } = recordOf(n)
  if (!handed) return undefined
  return macNamesOf(n).find(({ id }) => id === handed.from)?.name || 'your other computer'
}
