import { stopStale } from '../conversions/stale.ts'
import { sweepPrinter } from '../documents/printer.ts'

/** Ends what an engine before this one left. */
export async function start() {
  stopStale()
  await sweepPrinter()
}
