import { closedAnswer } from '#packages/asks'
import {
  badInput,
  type FunctionContext,
  type FunctionResult,
  missing,
  present,
  TessaryError,
} from '#packages/contracts'
import { makeId } from '#packages/store'
import { changed, inbox } from '../bound.ts'
import { HOLD_MS, serviceName } from '../shared.ts'
import type { InboxItem } from '../types.ts'
import { takeBack } from './replies.ts'

const SAID_NO = 'You said no. Nothing was sent.'

/**
 * Sends words as the person, in the message’s own conversation, after a short hold. Whoever isn’t
 * the person asks them first, also where an approved automation calls. Throws 400 and 404.
 */
export async function reply(
  id: string,
  given: string,
  { caller, agreed, run, ask }: FunctionContext,
): Promise<FunctionResult> {
  const where = whereTo(id)
  let text = given
  if (!caller.user && !agreed) {
    const answer = await ask({
      title: `Send this as you, to ${where}?`,
      quote: { who: 'Your reply', text, where },
      answers: [
        { value: 'yes', label: 'Send', kind: 'go' },
        { value: 'yes', label: 'Change it', kind: 'edit' },
        { value: 'no', label: 'Don’t send', kind: 'quiet' },
      ],
      why: 'Inbox always asks before it sends a message as you.',
      saidNo: SAID_NO,
    })
    if (closedAnswer(answer))
      throw new TessaryError('Stopped before you answered.', { status: 499 })
    if (answer.value !== 'yes') {
      return { summary: 'Not sent: you said no.', data: { sent: false } }
    }
    text = answer.edited?.trim() || text
  }

  return { summary: `Sending to ${where}`, job: send(id, text, run.id), open: `#/inbox/item/${id}` }
}

/** The conversation of a message, in words. Throws 400 and 404 for one that takes no reply. */
export function whereTo(id: string): string {
  const { place, service } = answerable(id)
  return `${place} in ${serviceName(service)}`
}

/** Puts the reply in the place of one that still waits, all of it or nothing. Answers its job. */
function send(id: string, text: string, run: string): string {
  const { e, items } = inbox()
  const at = e.store.now()
  const job = makeId('job')
  items.batch(() => {
    // It may have changed, or gone, while the person was asked.
    const item = takeBack(answerable(id))
    const payload = { item: id }
    e.jobs.add({ id: job, app: 'inbox', kind: 'inbox.send', payload, at: at + HOLD_MS, run })
    const sent = { text, at, job, run }
    items.put(present({ ...item, state: 'done', until: undefined, error: undefined, sent }))
  })
  changed()
  return job
}

function answerable(id: string): InboxItem {
  const item = inbox().items.get(id)
  if (!item) throw missing('That message isn’t in Inbox.')
  if (item.mine) throw badInput('That is your own message.')
  if (item.raised) throw badInput('That item is from one of your apps; open it there.')
  return item
}
