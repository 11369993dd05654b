import { endLeftOvers } from '#packages/engine'
import { stopStale } from '../conversions/stale.ts'
import { convertState } from '../state/convert-state.ts'
import { takeThing } from './take-thing.ts'

/** Ends what an engine before this one left, and takes what other apps hand over. */
export async function start() {
  const { e } = convertState()
  await endLeftOvers(e, 'convert', 'the PDF printer’s Chrome')
  stopStale()
  e.things.onUse('convert', takeThing)
}
