import type { Caller, Named, Run } from '#packages/contracts'
import { background } from '../../background.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { ON_TOP } from '../look.ts'

interface Typed {
  thread: string
  text: string
  /** When it was sent on. */
  since: number
  /** It began a chat’s run, too. */
  newRun: boolean
}

const EVERY_MS = 25
const MOST_TRIES = 200

/**
 * Marks words as typed on a phone. The app whose thread it is writes them, and starts their run, in
 * its own time, so they are looked for again and again for some seconds.
 */
export function markLater(n: FeatureState, { origin, device }: Caller, typed: Typed): void {
  if (origin !== 'device' || !device) return
  let [words, run] = [false, !typed.newRun]
  let tries = 0
  const look = () => {
    words ||= markWords(n, device, typed)
    run ||= markRun(n, device, typed)
    if ((words && run) || tries++ >= MOST_TRIES) return
    n.e.after(EVERY_MS, 'tessary: marking what a phone said', look)
  }
  void background(n, 'marking what a phone said', look)
}

function markWords({ e }: FeatureState, phone: Named, { thread, text, since }: Typed): boolean {
  const words = text.trim()
  const newest = e.sessions.entries.find(
    "session = ? and +kind = 'user'",
    [thread],
    'rowid desc',
    5,
  )
  const entry = newest.find((entry) => {
    if (entry.kind !== 'user' || entry.from || entry.at < since) return false
    return entry.text?.startsWith(words) || entry.shown === words
  })
  if (!entry) return false
  e.sessions.markFrom(entry.id, { device: phone.id, name: phone.name })
  e.events.emit({ kind: 'app', app: 'tessary', what: 'thread', id: thread })
  return true
}

function markRun({ e }: FeatureState, { id, name }: Named, { thread, since }: Typed): boolean {
  const rows = e.runs.query<{ json: string }>(
    `select json from @t where chat = ? and ${ON_TOP} and started >= ? order by started limit 3`,
    thread,
    since,
  )
  const run = rows
    .map(({ json }) => JSON.parse(json) as Run)
    .find(({ origin }) => origin === 'chat')
  if (!run) return false
  e.runs.update(run.id, { origin: 'device', device: { id, name } })
  return true
}
