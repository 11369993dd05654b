import type { Engine } from '../types/engine.ts'
import { sweep } from './sweep.ts'

/**
 * Ends the Chromes that engines which are no longer there left running for an app, and logs it. `which`
 * is what the log calls them: "the PDF printer’s Chrome".
 */
export async function endLeftOvers(e: Pick<Engine, 'log'>, app: string, which: string) {
  const { length } = await sweep(app)
  if (length === 0) return
  const [whose, profiles] =
    length === 1
      ? ['a process no longer here', 'its profile']
      : [`${length} processes no longer here`, 'their profiles']
  e.log(`${app}: ended ${which} left running by ${whose}, and removed ${profiles}`)
}
