import type { PlaySession } from '../../types/play.ts'
import { waitingOutput } from './waiting-output.ts'

/** A terminal forgets all that it has: https://vt100.net/docs/vt510-rm/RIS.html */
const RESET = '\x1bc'

/**
 * What programs ask of the terminal: where the cursor is, what it can do, its colours and size. A window
 * would answer again, and the answer be typed at a prompt.
 * https://invisible-island.net/xterm/ctlseqs/ctlseqs.html
 */
const QUESTIONS = new RegExp(
  [
    '\\x05|\\x1bZ',
    // Status, cursor, device, version, modes, keyboard and sizes.
    '\\x1b\\[(?:\\??[56]n|[?=>]?[\\d;]*c|>[\\d;]*q|\\??[\\d;]*\\$p|\\?u|(?:1[1345689]|2[01])(?:;\\d+)?t)',
    // Colours and the clipboard.
    '\\x1b\\](?:\\d+;)+[^\\x07\\x1b]{0,40}\\?(?:\\x07|\\x1b\\\\)',
    // Settings and keys.
    '\\x1bP[$+]q[^\\x07\\x1b]{0,200}(?:\\x07|\\x1b\\\\)',
  ].join('|'),
  'g',
)

/** What brings a window’s terminal to the session’s present, whatever it showed before. */
export function replayOf(session: PlaySession): string {
  const screen = session.term ?? session.blocks
  const waiting = waitingOutput().get(session) ?? ''
  const text = (screen.rawSince()?.text ?? '') + screen.unfinished() + waiting
  return RESET + text.replace(QUESTIONS, '')
}
