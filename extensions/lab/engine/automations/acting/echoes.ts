import { setTimeout as rest } from 'node:timers/promises'
import { perEngine } from '#packages/engine'
import { entryAt } from '../../files/scratch.ts'
import { lab } from '../../state/lab.ts'
import type { LabEventItem } from '../../types/events.ts'

/*
 * A line on a terminal may write any file, and nothing tells that from what the person drops in meanwhile. So
 * all such files are heard; an automation that seems to hear its own goes on ever more slowly, until
 * something comes while nothing acts. Nothing is lost, and none goes round for ever at full speed.
 */

/** Files that came while something acted, before an automation slows down. */
const FREE = 5
const REST_MS = 2_000
/** How long an ended act’s files may take to be told. */
const LATE_MS = 60_000
/** Disks tell times less exactly than clocks. */
const SLACK_MS = 100

interface Echoes {
  /** Files heard that came while something acted. */
  heard: number
  /** As many were heard when its last act began. */
  before: number
  /** How often in a row it rested. */
  rests: number
}

const echoes = perEngine(() => new Map<string, Echoes>())

/** When acts went that change things. */
const times = perEngine(() => new Set<{ from: number; until: number }>())

/** Call the answer when all that the act began has ended. */
export function beginChanging(): () => void {
  const all = times()
  const now = Date.now()
  for (const old of all) if (old.until < now - LATE_MS) all.delete(old)
  const time = { from: now, until: Infinity }
  all.add(time)
  return () => {
    time.until = Date.now()
  }
}

export function noteHeard(automation: string, { full }: LabEventItem) {
  if (!mayBeOwn(full)) {
    echoes().delete(automation)
    return
  }
  const last = echoes().get(automation)
  if (last) last.heard++
  else echoes().set(automation, { heard: 1, before: 0, rests: 0 })
}

function mayBeOwn(file: unknown): boolean {
  if (typeof file !== 'string' || times().size === 0) return false
  const changed = entryAt(file)?.ctimeMs ?? 0
  return [...times()].some(
    ({ from, until }) => changed >= from - SLACK_MS && changed <= until + SLACK_MS,
  )
}

/** Has an automation wait that may start itself, each time twice as long. */
export async function slowDown(automation: string): Promise<void> {
  const echo = echoes().get(automation)
  if (!echo) return
  if (echo.heard > FREE) {
    const { closed } = lab()
    for (let beats = 2 ** echo.rests; beats > 0; beats--) {
      await rest(REST_MS, undefined, { ref: false })
      closed.throwIfAborted()
      // Something else came.
      if (echoes().get(automation) !== echo) return
      // Its last act led to none: they came from elsewhere.
      if (echo.heard === echo.before) {
        echoes().delete(automation)
        return
      }
    }
    echo.rests++
  }
  echo.before = echo.heard
}
