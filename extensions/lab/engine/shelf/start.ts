import { count } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import { removeDrafts } from './copy-into.ts'
import { toLibrary, toModels } from './hand-over.ts'
import { registerKept } from './kept-functions.ts'

/** Registers kept functions, and hands models and data to Models and the Library. */
export async function startShelf() {
  const { e, log } = lab()
  if (e.store.memory) return
  const names = registerKept()
  if (names.length > 0) {
    log(`lab: ${count(names.length, 'kept function')} registered: ${names.join(', ')}`)
  }
  toModels()
  // Only then has every app started.
  setImmediate(() => void toLibrary())
  void removeDrafts()
}
