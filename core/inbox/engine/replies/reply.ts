import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { badInput, missing, present } from '#packages/contracts'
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
  { caller, run, ask }: FunctionContext,
): Promise<FunctionResult> {
  const { place, service } = answerable(id)
  const where = `${place} in ${serviceName(service)}`
  let text = given
  if (!caller.user) {
    const { value, edited } = await ask({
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
    if (value !== 'yes') return { summary: 'Not sent: you said no.', data: { sent: false } }
    text = edited?.trim() || text
  }

  // It may have changed, or gone, while the person was asked.
  const item = takeBack(answerable(id))
  const { e, items } = inbox()
  const at = e.store.now()
  const job = e.jobs.add({
    app: 'inbox',
    kind: 'inbox.send',
    payload: { item: id },
    at: at + HOLD_MS,
    run: run.id,
  })
  const sent = { text, at, job: job.id, run: run.id }
  items.put(present({ ...item, state: 'done', until: undefined, error: undefined, sent }))
  changed()
  return { summary: `Sending to ${where}`, job: job.id, open: `#/inbox/item/${id}` }
}

function answerable(id: string): InboxItem {
  const item = inbox().items.get(id)
  if (!item) throw missing('That message isn’t in Inbox.')
  if (item.mine) throw badInput('That is your own message.')
  if (item.raised) throw badInput('That item is from one of your apps; open it there.')
  return item
}
