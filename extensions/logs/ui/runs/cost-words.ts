import { usd } from '#packages/contracts'
import type { RunCost } from '../../engine/types.ts'

/** What a run cost; nothing where nobody knows. */
export function costWords(cost: RunCost): string {
  if (cost.kind === 'plan') return 'on your plan'
  if (cost.kind === 'unknown') return ''
  return usd(cost.usd, { about: cost.kind === 'estimate' })
}
