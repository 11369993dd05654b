import { blocked, present } from '#packages/contracts'
import {
  type Attachment,
  type KeptItem,
  onlyOnce,
  type ReaderItem,
  type ReaderReply,
} from '#packages/engine'
import { GMAIL, queried } from '../client/addresses.ts'
import { flag, named } from '../client/gog.ts'
import { client } from '../client/index.ts'
import { addressesOf } from '../mail/addresses.ts'
import { filesOf } from '../mail/files.ts'
import { type GmailMessage, type GmailThread, header, isMine, receivedAt } from '../mail/message.ts'
import { inOneLine, rawMail, withoutBreaks } from '../mail/raw-mail.ts'
import { type GmailLabel, ownLabels, readLabels } from './labels.ts'
import { mailOf, mailText } from './mails.ts'
import { LOOK_FIRST } from './send-mail.ts'

/** One mail of a thread; `from`, `to` and `cc` as its headers have them. */
export interface DetailMail {
  id: string
  from?: string
  to?: string
  cc?: string
  at: number
  text: string
  files: Attachment[]
  labels: string[]
  mine?: true
}

/** A thread as it is now, for the Inbox’s view of it. */
export interface ThreadDetail {
  /** The account’s address. */
  me?: string
  thread: string
  /** The oldest first. */
  mails: DetailMail[]
  /** The person’s own labels by name; absent when they couldn’t be read. */
  yours?: GmailLabel[]
  /** Its sign-in can’t change mail. */
  readOnly?: true
}

/** A thread with its messages whole, in the order given. */
export async function readThread(thread: string): Promise<GmailThread> {
  const gog = client.gog()
  if (!gog) {
    const url = `${GMAIL}/threads/${encodeURIComponent(thread)}?format=full`
    return client.api<GmailThread>(url, {}, 'That thread')
  }
  const args = ['gmail', 'thread', 'get', named(thread), '--full']
  return (await gog.read<{ thread?: GmailThread }>(args, 'That thread')).thread ?? {}
}

/** The mail that a thread began with; null when that is the item itself. */
export async function firstMail({ id, thread }: KeptItem): Promise<ReaderItem | null> {
  const [first] = inOrder(await readThread(thread))
  if (!first?.id || first.id === id) return null
  return mailOf(first, await client.address())
}

export async function mailDetail({ thread }: KeptItem): Promise<ThreadDetail> {
  const [read, labels, me] = await Promise.all([
    readThread(thread),
    readLabels().catch(() => undefined),
    client.address(),
  ])
  const mails = inOrder(read).map((message) =>
    present<DetailMail>({
      id: message.id ?? '',
      from: header(message, 'From'),
      to: header(message, 'To'),
      cc: header(message, 'Cc'),
      at: receivedAt(message),
      text: mailText(message),
      files: filesOf(message.payload),
      labels: message.labelIds ?? [],
      mine: isMine(message.labelIds) || undefined,
    }),
  )
  const yours = labels && ownLabels(labels)
  return present<ThreadDetail>({ me, thread, mails, yours, readOnly: client.gog() && true })
}

/** The bare addresses: a sender may write any name before them, that of somebody else too. */
export async function answersTo({ id, thread }: KeptItem): Promise<string> {
  const { messages = [] } = await readHeaders(thread)
  const mail = messages.find((message) => message.id === id)
  if (!mail) throw blocked('That mail isn’t in its thread any more.', 'Answer it in Gmail.')
  const to = answerAddress(mail)
  const addresses = addressesOf(to).map(({ email }) => email)
  return addresses.join(', ') || to
}

/** Answers one mail of a thread, or whoever wrote last in it, the person aside. */
export async function answerThread({ thread, text, id, to: address }: ReaderReply) {
  const gog = client.gog()
  const { messages = [] } = await readHeaders(thread)
  const answered =
    messages.find((message) => message.id === id) ??
    messages.findLast(({ labelIds }) => !isMine(labelIds)) ??
    messages.at(-1)
  if (!answered) throw blocked('That thread is empty.', 'Answer it in Gmail.')
  const to = address ?? answerAddress(answered)
  const original = header(answered, 'Subject') ?? ''
  const subject = /^re:/i.test(original) ? original : `Re: ${original}`

  if (gog) {
    const parts = [
      ...flag('--to', inOneLine(to, 'Who it goes to')),
      ...flag('--subject', withoutBreaks(subject)),
    ]
    const answers = ['--reply-to-message-id', answered.id ?? '', '--body-file', '-']
    const args = ['gmail', 'send', ...parts, ...answers]
    await onlyOnce(LOOK_FIRST, gog.send('gmail.send', args, text))
    return
  }
  const raw = rawMail({ to, subject, text, inReplyTo: header(answered, 'Message-ID') })
  const body = { raw, threadId: thread }
  await onlyOnce(LOOK_FIRST, client.api(`${GMAIL}/messages/send`, { method: 'POST', body }))
}

/** As its headers have it. */
function answerAddress(mail: GmailMessage) {
  const to = header(mail, 'Reply-To') || header(mail, 'From')
  if (!to) throw blocked('There is no one to answer in that thread.', 'Answer it in Gmail.')
  return to
}

export async function readHeaders(thread: string): Promise<GmailThread> {
  const gog = client.gog()
  if (gog) {
    const args = ['gmail', 'thread', 'get', named(thread)]
    return (await gog.read<{ thread?: GmailThread }>(args, 'That thread')).thread ?? {}
  }
  const url = queried(`${GMAIL}/threads/${encodeURIComponent(thread)}`, {
    format: 'metadata',
    metadataHeaders: ['From', 'Reply-To', 'Subject', 'Message-ID'],
  })
  return client.api<GmailThread>(url, {}, 'That thread')
}

function inOrder({ messages = [] }: GmailThread): GmailMessage[] {
  return messages.toSorted((a, b) => receivedAt(a) - receivedAt(b))
}
