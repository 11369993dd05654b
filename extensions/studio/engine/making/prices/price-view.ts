import { notBuilt } from '../../state/not-built.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView } from '../types/prices.ts'

/** A model’s prices as last read, else as they were when its entry was written. */
export function pricesFor(entry: ModelEntry): PriceView {
  return notBuilt('prices', entry)
}
