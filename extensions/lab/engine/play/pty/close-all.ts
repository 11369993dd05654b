import { livingNow, probe, sleepSync } from '../../state/processes.ts'
import type { PlaySession } from '../../types/play.ts'
import { playground } from '../session/playground.ts'
import { familyNow, frontOf, groupsOf } from './family.ts'
import { forgetPrograms } from './left-programs.ts'

/** Milliseconds in which shells write their history, and version managers let go of their locks. */
const LAST_WORDS_MS = 250
const LOOK_MS = 10

/** Ends every card’s programs at once, while the engine waits: for its own end, and a reset. */
export function closeAllNow(): void {
  const { sessions } = playground()
  const closing = [...sessions.values()]
  const running = closing.filter(({ pty }) => pty && !pty.exited())
  hangUpAll(running)

  for (const session of closing) {
    clearTimeout(session.quiet)
    clearTimeout(session.settling)
    session.pty = undefined
  }
  sessions.clear()
  forgetPrograms(running.map(({ key }) => key))
  for (const { waiters } of closing) for (const look of waiters) look()
}

function hangUpAll(running: PlaySession[]) {
  const families = familyNow(running.flatMap(({ pty }) => pty?.tty() ?? []))
  const programs = running.map(({ pty }) => {
    const family = families.get(pty?.tty() ?? '') ?? []
    return { pty, family, own: pty?.pid(), front: frontOf(family, pty?.pid()) }
  })
  for (const { pty, family, own } of programs) {
    for (const group of groupsOf(family, own)) probe().kill(group, 'SIGHUP')
    pty?.signal('SIGHUP')
  }
  const pids = programs.flatMap(({ own, front }) => [own ?? 0, front?.pid ?? 0])
  for (let ms = 0; ms < LAST_WORDS_MS && pids.some(livingNow); ms += LOOK_MS) sleepSync(LOOK_MS)
  for (const { pty, front } of programs) {
    pty?.signal('SIGKILL')
    if (front) probe().kill(front.pgid, 'SIGKILL')
  }
}
