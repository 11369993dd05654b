import { notBuilt } from '../../state/not-built.ts'

/** Reads every model’s prices now. Callers share one read. */
export async function refreshPrices(): Promise<{ ok: number; failed: string[] }> {
  return notBuilt('reading prices')
}

/** Reads them each day, and at the start when they are old. Nobody waits for it. */
export function startPriceRefresh() {}
