import type { PlaySession, PlayView } from '../../types/play.ts'
import { waitsOnTerminal } from '../pty/terminal-state.ts'
import { cardTimer } from './on-card.ts'
import { BEAT_MS } from './waits.ts'

const PASSWORD = /pass(?:word|phrase|code)/i
/** A shell’s prompt may name a folder called “passwords”. */
const SHELL_PROMPT = /[$#%]\s*$/

/** What a card’s program asks of the person; null when it asks nothing. */
export function asksOf(session: PlaySession): PlayView['asks'] {
  const { install, program, blocks, state } = session
  if (state !== 'open') return null
  const secret = asksSecret(session)
  if (install) {
    if (blocks.goingNow()?.screen !== 'ask') return null
    return { words: secret ? `${program} asks for your password` : `${program} asks`, secret }
  }
  return secret ? { words: passwordWords(program), secret } : null
}

/** Whether a password is asked now: what is typed then stands nowhere. */
export function secretNow(session: PlaySession): boolean {
  return session.state === 'open' && Boolean(session.pty) && asksSecret(session)
}

/** A program’s words without what it runs over. */
export function shortProgram(program: string): string {
  return program.split(' · ')[0] ?? program
}

/**
 * After each output: words that stand open for a while are a question, when the program waits there. A
 * prompt for more of the line is none.
 */
export function listenForAsk(session: PlaySession): void {
  clearTimeout(session.quiet)
  const { blocks, pty, outs } = session
  if (!blocks.partial() || blocks.waiting) return
  session.quiet = cardTimer(BEAT_MS, 'a look for a question', async () => {
    const waits = await waitsOnTerminal(pty?.tty() ?? '')
    const isSame = session.pty === pty && session.outs === outs
    if (isSame && blocks.partial() && waits !== false) blocks.asking(true)
  })
}

function passwordWords(program: string) {
  return `${shortProgram(program)} asks for your password`
}

function asksSecret({ term, blocks }: PlaySession): boolean {
  if (!term) return !blocks.waiting && PASSWORD.test(blocks.openLine())
  const line = term.cursorText()
  return PASSWORD.test(line) && !SHELL_PROMPT.test(line)
}
