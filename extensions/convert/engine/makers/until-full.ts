import { TessaryError } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { watchDisks } from '#packages/sandbox'

/** Ends the work before the disk of a folder is full. */
export async function untilFull(folder: string, work: (signal: AbortSignal) => Promise<void>) {
  const full = new AbortController()
  const endWatch = watchDisks([folder], () => full.abort())
  try {
    await work(full.signal)
  } catch (error) {
    if (!full.signal.aborted) throw error
    throw new TessaryError(`Your ${platformWords().computer}’s disk is full.`, {
      fix: 'Make some room, then press again.',
      status: 507,
    })
  } finally {
    endWatch()
  }
}
