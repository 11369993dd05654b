import { probe } from '../../state/processes.ts'
import type { Pty, TerminalProcess } from '../../types/pty.ts'
import { playground } from '../session/playground.ts'
import { familyNow, frontOf, groupsOf } from './family.ts'
import { forgetPrograms } from './left-programs.ts'

/** Ends every card’s programs at once, while the engine waits: for its own end, and a reset. */
export function closeAllNow(): void {
  const { sessions } = playground()
  const closing = [...sessions.values()]
  const running = closing.filter(({ pty }) => pty && !pty.exited())
  const families = familyNow(running.flatMap(({ pty }) => pty?.tty() ?? []))

  for (const session of closing) {
    clearTimeout(session.quiet)
    clearTimeout(session.settling)
    const { pty } = session
    session.pty = undefined
    if (pty) killNow(pty, families.get(pty.tty() ?? '') ?? [])
  }
  sessions.clear()
  forgetPrograms(running.map(({ key }) => key))
  for (const { waiters } of closing) for (const look of waiters) look()
}

function killNow(pty: Pty, family: TerminalProcess[]) {
  const own = pty.pid()
  const front = frontOf(family, own)
  for (const group of groupsOf(family, own)) probe().kill(group, 'SIGHUP')
  pty.signal('SIGHUP')
  pty.signal('SIGKILL')
  if (front) probe().kill(front.pgid, 'SIGKILL')
}
