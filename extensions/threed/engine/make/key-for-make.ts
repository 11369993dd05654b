import { TessaryError } from '#packages/contracts'
import { NOT_CONNECTED, runwareKeyNow } from '../makers/runware-key.ts'

/** The person’s Runware key; throws 409 when it isn’t there or can’t be read. */
export async function keyForMake(): Promise<string> {
  const key = await runwareKeyNow()
  if (key) return key
  throw new TessaryError(NOT_CONNECTED, { status: 409 })
}
