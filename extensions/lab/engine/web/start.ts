import { lab } from '../state/lab.ts'
import { closeWeb, sweepWeb } from './browser.ts'

/** Removes the browser profiles that a crash left. */
export async function startWeb() {
  const { e, log } = lab()
  if (e.store.memory) return
  const { length } = await sweepWeb()
  if (length === 0) return
  const [who, whose] =
    length === 1 ? ['a process', 'its profile'] : [`${length} processes`, 'their profiles']
  log(`lab: ended the web’s Chrome left running by ${who} no longer here, and removed ${whose}`)
}

export function stopWeb() {
  closeWeb()
}
