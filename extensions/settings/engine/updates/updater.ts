import {
  compareVersions,
  isVersion,
  messageOf,
  present,
  readUpdateFeed,
  sitePage,
} from '#packages/contracts'
import { readText } from '#packages/os'
import type { FetchLike } from '#packages/store'
import type { UpdateRow } from '../types.ts'

/** A feed that doesn’t answer would else be looked at for ever. */
const LONGEST_MS = 30_000
/** Bytes. What else stands at the address may have no end. */
const BIGGEST_FEED = 1_000_000

interface UpdaterDeps {
  /** The feed’s address. */
  feed: string
  /** The version that runs, or words where it has none. */
  version: string
  fetch: FetchLike
  now(): number
  log(line: string): void
  /** Told of every change of the row. */
  changed(): void
}

/**
 * Whether a newer version is out. It only tells: a feed that can’t be read is logged, and a newer
 * version that was found before stays found.
 */
export function updater({ feed, version, fetch, now, log, changed }: UpdaterDeps) {
  let row: UpdateRow = { state: 'unchecked', version, at: null, page: sitePage(feed) }
  let looking: Promise<void> | undefined

  function show(next: UpdateRow) {
    row = next
    changed()
  }

  async function read() {
    const before = row
    show({ ...before, state: 'looking' })
    try {
      const { version: newest, notes, signed } = await readFeed(feed, fetch)
      const state = compareVersions(newest, version) > 0 ? 'out' : 'newest'
      const { page } = before
      show(present({ state, version, newest, notes: notes || undefined, signed, at: now(), page }))
    } catch (error) {
      const reason = messageOf(error)
      log(
        `settings: couldn’t read the update feed at ${feed} (${reason}); the app works on as it is`,
      )
      show(before.state === 'out' ? before : { ...before, state: 'failed', at: now() })
    }
  }

  return {
    row: () => row,
    /** Reads the feed, or waits for the read under way. */
    async look(): Promise<UpdateRow> {
      if (!isVersion(version)) return row
      looking ??= read().finally(() => {
        looking = undefined
      })
      await looking
      return row
    },
  }
}

async function readFeed(address: string, fetch: FetchLike) {
  const answer = await fetch(address, {
    headers: { accept: 'text/yaml, text/plain, */*' },
    signal: AbortSignal.timeout(LONGEST_MS),
  })
  if (!answer.ok) {
    await answer.body?.cancel()
    throw new Error(`it answered ${answer.status}`)
  }
  const read = readUpdateFeed(await readText(answer, BIGGEST_FEED))
  if (!read) throw new Error('what it holds is not a feed')
  return read
}
