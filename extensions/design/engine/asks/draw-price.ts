import { byFrom, type SaidBy, workerFor } from '../who/worker-for.ts'

/**
 * What so many drawings cost, in US dollars, told from a function’s input alone. Null when nobody
 * knows: also when nobody can draw, which the call itself says better.
 */
export function drawPrice(input: SaidBy, times = 1): number | null {
  try {
    const { kind, estimate } = workerFor(byFrom(input))
    if (kind === 'helper') return 0
    return estimate === null ? null : estimate * times
  } catch {
    return null
  }
}
