import { present } from '#packages/contracts'
import type { InboxView, ViewItem, ViewStore } from '#packages/engine'
import type { DetailMail, ThreadDetail } from '../gmail/thread.ts'
import { addressesOf, addressOf } from '../mail/addresses.ts'
import { mailPresses } from './mail-presses.ts'

/** The labels that a thread shows, in words. */
const LABELS = new Map([
  ['INBOX', 'Inbox'],
  ['IMPORTANT', 'Important'],
  ['STARRED', 'Starred'],
])

/** A Gmail thread: as it is now, or what the Inbox kept of it when it couldn’t be read. */
export function mailView(item: ViewItem, store: ViewStore): InboxView {
  const { story } = store
  const detail = store.read as ThreadDetail | null | undefined
  const subject = story[0]?.subject ?? item.subject ?? ''
  const common = { origin: 'gmail', kind: 'thread', subject }
  if (!detail?.mails.length) {
    return { ...common, labels: [], mails: story.map(keptRow), whole: false }
  }

  const labels = new Set(detail.mails.flatMap((mail) => mail.labels))
  return {
    ...common,
    labels: [...labels].flatMap((label) => LABELS.get(label) ?? []),
    mails: detail.mails.map((mail) => mailRow(mail, detail, store)),
    whole: true,
    ...mailPresses(detail, item.thread, subject),
  }
}

function mailRow(mail: DetailMail, { me }: ThreadDetail, { story, seen, face }: ViewStore) {
  const { id, at, text, files, mine } = mail
  const item = story.find((each) => each.id === id)
  const { name, handle = '' } = addressOf(mail.from)
  const address = handle.includes('@') ? handle.toLowerCase() : undefined
  const isFresh = item ? item.fresh : !mine && seen !== null && at > seen
  return present({
    id,
    who: present({ name, pic: item?.from.pic ?? face(address), you: mine }),
    address,
    to: toWords(mail, me),
    at,
    text,
    attachments: item?.attachments ?? (files.length ? files : undefined),
    fresh: isFresh || undefined,
    mine,
  })
}

function keptRow({ id, from, at, text, attachments, fresh, mine }: ViewItem) {
  const { name, pic, email } = from
  const who = present({ name, pic, you: mine })
  return present({ id, who, address: email, at, text, attachments, fresh, mine })
}

/** Who a mail went to: “me, Grace Hopper”. */
function toWords({ to, cc }: DetailMail, me: string | undefined) {
  const names = [...addressesOf(to), ...addressesOf(cc)].map(({ name, email }) =>
    email === me?.toLowerCase() ? 'me' : name || email,
  )
  return names.join(', ') || undefined
}
