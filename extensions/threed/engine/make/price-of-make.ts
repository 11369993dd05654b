import { notBuilt } from '../not-built.ts'
import type { MakeInput } from '../types/make.ts'
import type { MakePrice } from '../types/makers.ts'

/** What `startMake` would cost, without reading a file. */
export async function priceOfMake(input: MakeInput): Promise<MakePrice> {
  return notBuilt('priceOfMake', input)
}
