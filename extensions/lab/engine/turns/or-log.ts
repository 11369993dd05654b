import { lab } from '../state/lab.ts'

/** Does what must not fail a turn; what it throws is logged, unless the engine has ended. */
export async function orLog(failed: string, work: () => unknown) {
  try {
    await work()
  } catch (error) {
    const { closed, log } = lab()
    if (!closed.aborted) log(`lab: ${failed}`, error)
  }
}
