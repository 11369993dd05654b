import { badInput, type Caller, isRecord, TessaryError } from '#packages/contracts'
import { log } from '../../device/told.ts'
import { takeAttachments } from '../../phones/attachments.ts'
import { textOrNone } from '../../text-or-none.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { ThreadRow } from '../../types/threads.ts'
import { kindOf, saysOf } from '../kinds.ts'
import { type OwnAnswer, own } from '../own.ts'
import { noThread, threadRow } from '../rows.ts'
import { markLater } from './mark-later.ts'

const ONLY_ON_MAC = 'Only your Mac can go on with this one: a phone can read it.'

interface Talked {
  id: string
  thread: ThreadRow
}

/** Starts a chat with what was typed on a phone. */
export async function startThread(
  n: FeatureState,
  caller: Caller,
  { text, attachments }: Record<string, unknown>,
): Promise<Talked> {
  const words = wordsOf(text)
  const since = n.sw.now()
  const files = await takeAttachments(n, attachments)
  const answer = await own(n, caller, 'POST', '/requests', turnOf(words, files))
  if (answer.status === 404) throw new TessaryError('Chat isn’t on this Mac.', { status: 404 })
  const chat = answer.status === 200 && isRecord(answer.body) ? answer.body.chat : undefined
  if (!isRecord(chat) || typeof chat.id !== 'string') throw refusedByApp(answer)

  markLater(n, caller, { thread: chat.id, text: words, since, newRun: true })
  if (caller.origin === 'device') log(n, 'a new chat from the phone')
  return { id: chat.id, thread: await threadRow(n, caller, chat.id) }
}

/** Says something in a thread, also while it works. */
export async function sayIn(
  n: FeatureState,
  caller: Caller,
  id: string,
  { text, attachments }: Record<string, unknown>,
): Promise<Talked> {
  const session = n.e.sessions.get(id)
  if (!session) throw noThread()
  const says = saysOf(session)
  if (!says) throw new TessaryError(ONLY_ON_MAC, { status: 409 })

  const words = wordsOf(text)
  const since = n.sw.now()
  const files = await takeAttachments(n, attachments)
  const atWork = n.e.runs.open().some(({ parent, chat }) => !parent && chat === id)
  const answer = await own(n, caller, 'POST', says.say(id), turnOf(words, files))
  if (answer.status !== 200) throw refusedByApp(answer)
  if (answer.body === null || answer.body === undefined) throw noThread()

  const newRun = kindOf(session) === 'chat' && !atWork
  markLater(n, caller, { thread: id, text: words, since, newRun })
  return { id, thread: await threadRow(n, caller, id) }
}

/** Stops what a thread works on. */
export async function stopIn(n: FeatureState, caller: Caller, id: string): Promise<Talked> {
  const session = n.e.sessions.get(id)
  if (!session) throw noThread()
  const stop = saysOf(session)?.stop
  if (!stop) throw new TessaryError(ONLY_ON_MAC, { status: 409 })
  const answer = await own(n, caller, 'POST', stop(id))
  if (answer.status !== 200) throw refusedByApp(answer)
  return { id, thread: await threadRow(n, caller, id) }
}

function wordsOf(text: unknown): string {
  const words = typeof text === 'string' ? text.trim() : ''
  if (!words) throw badInput('Write something first.')
  return words
}

function turnOf(text: string, files: string[]) {
  return files.length > 0 ? { text, files } : { text }
}

/** What an app answered in place of what was asked, as the phone is told. */
function refusedByApp({ status, body }: OwnAnswer): TessaryError {
  const { line, fix, detail } = isRecord(body) ? body : {}
  return new TessaryError(textOrNone(line) ?? 'Your Mac couldn’t do that.', {
    status: status >= 400 ? status : 502,
    fix: textOrNone(fix),
    detail: textOrNone(detail),
  })
}
