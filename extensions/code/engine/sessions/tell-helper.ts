import { code } from '../bound.ts'
import type { CodeSession } from '../types.ts'
import type { LiveTurn } from './live.ts'
import { put } from './rows.ts'
import { settingsOf } from './settings.ts'
import { type Attached, write } from './thread.ts'

/**
 * Hands words to the helper at work, which reads them after the step it is on. Words that it can’t
 * take stay unread, and begin the next turn. Answers whether it has them.
 */
export function tellHelper(
  session: CodeSession,
  { mod, session: helper, n }: LiveTurn,
  text: string,
  attached: Attached = {},
): boolean {
  if (!helper) return false
  try {
    const answer = mod.say(helper, text, { ...attached, ...settingsOf(session) })
    if (answer.kept) return true
    if (answer.why) write.note(session, n, answer.why, 'info')
  } catch {
    // It ended just now, before it had a session that could be carried on.
  }
  return false
}

/** The person’s words in the thread, until the helper has read them. */
export function addUnread(
  session: CodeSession,
  n: number,
  texts: readonly string[],
  attached: Attached = {},
): CodeSession {
  const added = texts.map((text) => write.user(session, n, text, attached, { steer: true }).id)
  return put({ ...session, unread: [...(session.unread ?? []), ...added] })
}

/** Takes the words said to the session’s task into its thread, and answers them in order. */
export function takeWords(session: CodeSession, n: number): string[] {
  const texts = code()
    .e.tasks.unread(session.task)
    .filter((text) => text.trim())
  if (texts.length > 0) addUnread(session, n, texts)
  return texts
}
