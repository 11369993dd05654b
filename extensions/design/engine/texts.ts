import type { DrawnBy } from './types/rows.ts'

/**
 * Words that are sent to a drawer or kept with its thread, and read back later. They hold
 * straight apostrophes, unlike what a person reads.
 */

/** How the two messages begin that send a drawer back. */
export const DOESNT_FIT = "That doesn't fit the design yet."
export const NOTHING_CHANGED = 'Nothing in the folder changed.'

/** Before the request, at the end of a drawer’s message. */
export const THE_REQUEST = "The request, in the person's words: "

/** How a drawer begins words that change nothing: an answer, or why the request needs more. */
export const ANSWER = 'Answer:'
export const WIDER = 'Wider:'

/** The rules in every design’s folder, which the drawer reads first. */
export const RULES_FILE = '.design/rules.md'

/** The names under which a session keeps what Design itself notes of a draw. */
export const THREAD = {
  given: 'design.given',
  options: 'design.options',
  check: 'design.check',
  end: 'design.end',
  line: 'design.line',
} as const

export const HELPER_NAME: Record<Exclude<DrawnBy, 'builtin'>, string> = {
  'claude-code': 'Claude Code',
  codex: 'Codex',
}
