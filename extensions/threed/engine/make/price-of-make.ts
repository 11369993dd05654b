import { priceOf } from '../makers/price.ts'
import { getModel } from '../models/records.ts'
import type { MakeInput } from '../types/make.ts'
import type { MakePrice } from '../types/makers.ts'
import { askOf } from './start/ask-of.ts'

/** What `startMake` would cost, without reading a file. */
export async function priceOfMake(input: MakeInput): Promise<MakePrice> {
  return priceOf(askOf(input, input.model ? getModel(input.model) : undefined))
}
