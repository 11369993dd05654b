import type { InboxView } from '#packages/engine'
import type { ThreadDetail } from '../gmail/thread.ts'
import { addressesOf, written } from '../mail/addresses.ts'
import { isDraft } from '../mail/message.ts'

/** What the person can do with a thread, and their own labels to pick from. */
export function mailPresses(detail: ThreadDetail, thread: string, subject: string) {
  const { mails, yours, readOnly } = detail
  const others = everyoneBut(detail)
  const labels = new Set(mails.flatMap((mail) => mail.labels))
  const isForward = /^fwd?:/i.test(subject)
  const change = (input: object) => ({ fn: 'gmail.change_thread', input: { thread, ...input } })

  const presses: InboxView['presses'] = {
    ...(others && {
      replyAll: { fn: 'gmail.send', input: { to: others, subject: '', reply_to: thread } },
    }),
    forward: {
      fn: 'gmail.send',
      input: {
        subject: isForward ? subject : `Fwd: ${subject}`,
        quote: forwarded(detail, subject),
      },
    },
  }
  if (!readOnly) {
    if (labels.has('INBOX')) presses.archive = { ...change({ remove: ['INBOX'] }), ends: true }
    presses.unread = change({ add: ['UNREAD'] })
    if (yours) presses.label = change({})
  }
  if (!yours) return { presses }
  const labelChoices = yours.map(({ id, name }) => ({ id, name, on: labels.has(id) }))
  return { presses, labelChoices }
}

/** Everyone to answer in a thread but the person, as an address header. */
function everyoneBut({ me, mails }: ThreadDetail): string {
  const answered = mails.findLast(({ mine }) => !mine) ?? mails.at(-1)
  if (!answered) return ''
  const { from, to, cc } = answered
  const emails = new Set([me?.toLowerCase()])
  const others = [from, to, cc].flatMap(addressesOf).filter(({ email }) => {
    const isNew = !emails.has(email)
    emails.add(email)
    return isNew
  })
  return others.map(written).join(', ')
}

/** The thread’s last mail as mail programs quote it. */
function forwarded({ mails }: ThreadDetail, subject: string): string {
  // Nobody has got a draft yet.
  const last = mails.findLast(({ labels }) => !isDraft(labels))
  if (!last) return ''
  const { from = '', to = '', cc, at, text } = last
  return [
    '---------- Forwarded message ---------',
    `From: ${from}`,
    `Date: ${new Date(at).toUTCString()}`,
    `Subject: ${subject}`,
    `To: ${to}`,
    ...(cc ? [`Cc: ${cc}`] : []),
    '',
    text,
  ].join('\n')
}
