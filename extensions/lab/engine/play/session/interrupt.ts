import type { PlaySession } from '../../types/play.ts'
import { termRaw } from '../pty/terminal-state.ts'
import { secretNow } from './asks.ts'
import { cardTimer } from './on-card.ts'
import { BEAT_MS, isOpen } from './waits.ts'

/** One for the prompt, one for the rest of a line that it asks for. */
const MOST_LOOKS = 3

/**
 * Presses ⌃C. It takes a line along that the program hasn’t read yet, and sqlite3 shows no new prompt then: its
 * card would wait for the line’s end for ever.
 */
export function interrupt(session: PlaySession): void {
  session.stops++
  session.pty?.write('\u0003')
  if (session.dialect) askForPrompt(session, MOST_LOOKS)
}

/** Presses Enter once the program waits for keys and the card for its prompt. */
function askForPrompt(session: PlaySession, looks: number) {
  const { pty, stops } = session
  cardTimer(BEAT_MS, 'a look for a prompt', async () => {
    const isRaw = await termRaw(pty?.tty() ?? '')
    // Another ⌃C has begun a look of its own.
    if (session.pty !== pty || session.stops !== stops || !isOpen(session)) return
    const { blocks, lastOut } = session
    const asksMore = blocks.waiting === 'more' && blocks.hiddenGoing()
    if (!blocks.goingNow() || (blocks.waiting && !asksMore)) return
    const isSilent = performance.now() - lastOut >= BEAT_MS
    if (isRaw && isSilent && !secretNow(session)) pty?.write(asksMore ? ';\r' : '\r')
    if (looks > 1) askForPrompt(session, looks - 1)
  })
}
