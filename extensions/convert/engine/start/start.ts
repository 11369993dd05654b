import { stopStale } from '../conversions/stale.ts'
import { sweepPrinter } from '../documents/printer.ts'
import { convertState } from '../state/convert-state.ts'
import { takeThing } from './take-thing.ts'

/** Ends what an engine before this one left, and takes what other apps hand over. */
export async function start() {
  await sweepPrinter()
  stopStale()
  convertState().e.things.onUse('convert', takeThing)
}
