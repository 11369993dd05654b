import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { IdPairs } from '../normal/id-pairs.ts'
import { writeWhole } from './write-whole.ts'

/** Two changes within so short a time may leave a folder with the same one. */
const TICK_MS = 20

/**
 * Which id of this run stands for which of the recording. Player and wrappers each pair what they are
 * asked, and tell each other by the files of one folder, of which `own` is this process’s.
 */
export function sharedIds(state: string, own = `${process.pid}.json`) {
  const pairs = new IdPairs()
  const folder = join(state, 'ids')
  let seenMs: number | undefined

  function hearOthers() {
    const changedMs = statSync(folder, { throwIfNoEntry: false })?.mtimeMs
    if (changedMs === undefined || changedMs === seenMs) return
    if (Date.now() - changedMs > TICK_MS) seenMs = changedMs
    for (const name of readdirSync(folder)) {
      if (name === own) continue
      try {
        pairs.merge(JSON.parse(readFileSync(join(folder, name), 'utf8')))
      } catch {
        // It is being written, and read the next time.
      }
    }
  }

  return {
    /** `now` has its ids whole. */
    pair(now: unknown, recorded: unknown) {
      if (pairs.pair(now, recorded)) writeWhole(join(folder, own), JSON.stringify(pairs), state)
    },
    /** A recorded text, naming this run’s ids. */
    echo(text: string): string {
      hearOthers()
      return pairs.echo(text)
    },
  }
}

export type SharedIds = ReturnType<typeof sharedIds>
