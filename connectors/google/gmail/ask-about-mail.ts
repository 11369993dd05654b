import { type FunctionContext, present, type Settlement } from '#packages/contracts'
import { header } from '../mail/message.ts'
import type { NewMail } from './send-mail.ts'
import { readHeaders } from './thread.ts'

/**
 * What the ask shows beside the words: the subject, the thread that it answers in, and what is
 * forwarded below, since whoever calls may put anything there.
 */
export async function askAboutMail(
  { subject, reply_to, quote }: Pick<NewMail, 'subject' | 'reply_to' | 'quote'>,
  { caller }: Pick<FunctionContext, 'caller'>,
): Promise<Settlement | undefined> {
  if (caller.user) return undefined
  const thread = reply_to ? await subjectOf(reply_to) : undefined
  const title = subject || (thread ? `Re: ${thread}` : '(no subject)')
  if (!quote?.trim()) return { card: present({ subject: title, thread }) }
  return {
    title: 'Send this email, with another one forwarded below it?',
    card: present({ title, text: quote, thread }),
  }
}

async function subjectOf(thread: string) {
  const [first = {}] = (await readHeaders(thread)).messages ?? []
  return header(first, 'Subject') || '(no subject)'
}
