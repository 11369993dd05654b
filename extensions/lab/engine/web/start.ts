import { count } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import { closeWeb, sweepWeb } from './browser.ts'

/** Removes the browser profiles that a crash left. */
export async function startWeb() {
  const { e, log } = lab()
  if (e.store.memory) return
  const { length } = await sweepWeb()
  if (length > 0) log(`lab: removed ${count(length, 'browser profile')} that a crash left`)
}

export function stopWeb() {
  closeWeb()
}
