import type { LineAnswer, PlaySession } from '../../types/play.ts'
import type { CardScreen } from '../../types/terminal.ts'
import { terminalBusy } from '../pty/terminal-state.ts'
import { secretNow } from './asks.ts'
import { viewOf } from './view-of.ts'
import { BEAT_MS, isOpen, waitUntil } from './waits.ts'

/*
 * The Terminal has a screen and no blocks: a line is over when the screen has settled, or when nothing
 * but the shell holds the terminal.
 */

interface TerminalLine {
  /** Seconds for the screen to settle. */
  wait: number
  /** Throws when it aborts before the line is typed. */
  signal?: AbortSignal | undefined
}

/** Types lines on the Terminal. */
export async function typeOnTerminal(
  session: PlaySession,
  term: CardScreen,
  line: string,
  { wait, signal }: TerminalLine,
): Promise<LineAnswer> {
  const end = performance.now() + wait * 1000
  const msLeft = () => Math.max(end - performance.now(), 0)
  if (wait > 0 && !term.printed()) await hasSettled(session, term, term.rev, msLeft())
  signal?.throwIfAborted()

  const isSecret = secretNow(session)
  const { rev } = term
  for (const piece of line.split('\n')) session.pty?.write(`${piece}\r`)
  if (isSecret) return { block: null, view: viewOf(session), secret: true }

  const isOver = wait > 0 && (await hasSettled(session, term, rev, msLeft()))
  const view = viewOf(session)
  const [block] = view.blocks
  return {
    block: block ? { ...block, input: line, going: session.state === 'open' && !isOver } : null,
    view,
  }
}

/** Waits until the program ends, or nothing but the shell holds the Terminal. */
export async function terminalIdle(session: PlaySession, term: CardScreen): Promise<void> {
  while (isOpen(session)) {
    const rev = await silentRev(session, term)
    const tty = session.pty?.tty()
    const pid = session.pty?.pid()
    if (!tty || pid === undefined || (await terminalBusy(tty, pid)) !== true) return
    await waitUntil(session, () => term.rev !== rev || !isOpen(session))
  }
}

/** Whether the screen changed after that revision and then stayed as it was for a beat. */
async function hasSettled(
  session: PlaySession,
  term: CardScreen,
  rev: number,
  ms: number,
): Promise<boolean> {
  const late = performance.now() + ms
  const hasChanged = await waitUntil(session, () => term.rev > rev || !isOpen(session), ms)
  if (!hasChanged) return false
  for (;;) {
    if (!isOpen(session)) return false
    const msLeft = late - performance.now()
    const { rev: last } = term
    const beat = Math.min(BEAT_MS, Math.max(msLeft, 0))
    const goesOn = await waitUntil(session, () => term.rev !== last || !isOpen(session), beat)
    if (!goesOn) return msLeft >= BEAT_MS
  }
}

/** The screen’s revision, once it has stayed the same for a beat. */
async function silentRev(session: PlaySession, term: CardScreen): Promise<number> {
  for (;;) {
    const { rev } = term
    const isOver = () => term.rev !== rev || !isOpen(session)
    if (!(await waitUntil(session, isOver, BEAT_MS)) || !isOpen(session)) return rev
  }
}
