import { count } from '#packages/contracts'
import { GMAIL } from '../client/addresses.ts'
import { client } from '../client/index.ts'

export interface GmailLabel {
  id: string
  name: string
}

interface ListedLabel extends GmailLabel {
  /** "system" or "user". */
  type?: string
}

interface InboxCounts {
  threadsUnread?: number
  threadsTotal?: number
}

export async function readLabels(): Promise<ListedLabel[]> {
  const gog = client.gog()
  const what = 'Your labels'
  const { labels = [] } = gog
    ? await gog.read<{ labels?: ListedLabel[] }>(['gmail', 'labels', 'list'], what)
    : await client.api<{ labels?: ListedLabel[] }>(`${GMAIL}/labels`, {}, what)
  return labels
}

/** The labels that the person made, by name. */
export function ownLabels(labels: ListedLabel[]): GmailLabel[] {
  return labels
    .filter(({ type }) => type === 'user')
    .map(({ id, name }) => ({ id, name }))
    .toSorted((a, b) => a.name.localeCompare(b.name))
}

async function readInboxCounts(): Promise<InboxCounts | undefined> {
  const gog = client.gog()
  if (!gog) return client.api<InboxCounts>(`${GMAIL}/labels/INBOX`)
  return (await gog.read<{ label?: InboxCounts }>(['gmail', 'labels', 'get', 'INBOX'])).label
}

/** The Inbox with what waits in it, then the person’s own labels. */
export async function listLabels() {
  const [labels, inbox] = await Promise.all([
    readLabels(),
    readInboxCounts().catch(() => undefined),
  ])
  const own = ownLabels(labels)
  const { threadsUnread: unread = 0, threadsTotal: threads = 0 } = inbox ?? {}
  const waits = inbox && `; your Inbox has ${count(unread, 'unread thread')} of ${threads}`
  return {
    summary: `${count(own.length, 'label')} of your own${waits ?? ''}`,
    data: [
      ...(inbox ? [{ label: 'Inbox', unread, threads }] : []),
      ...own.map(({ name }) => ({ label: name })),
    ],
  }
}
