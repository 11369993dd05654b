import { whenOf } from '#packages/contracts'
import {
  Btn,
  Dot,
  Empty,
  Failed,
  Head,
  List,
  Loaded,
  type Reading,
  request,
  usePress,
  useRead,
  when,
} from '#packages/ui'
import type { InboxNotification } from '../../engine/types.ts'
import { changesInbox } from '../views.ts'

interface NotificationList {
  items: InboxNotification[]
  unread: number
}

/** What automations told the person, the latest first. One that is opened is read. */
export function Notifications() {
  const reading = useRead<NotificationList>('/inbox/notifications', changesInbox)
  const { press, busy, problem } = usePress()
  return (
    <Loaded reading={reading} doing="Reading your notifications">
      {({ items, unread }) => (
        <div className="inbox-page">
          <Head title="Notifications">
            {unread > 0 && (
              <Btn kind="quiet sm" on={!busy} onClick={() => press(() => tellRead(reading))}>
                {unread === 1 ? 'Mark it read' : `Mark all ${unread} read`}
              </Btn>
            )}
          </Head>
          <Failed problem={problem} />
          {items.length === 0 && (
            <Empty
              title="No notifications yet."
              line="Your automations tell you here what you should know."
            />
          )}
          <List label="Notifications">
            {items.map((item) => (
              <Notification
                key={item.id}
                notification={item}
                onOpen={() => press(() => tellRead(reading, item.id))}
              />
            ))}
          </List>
        </div>
      )}
    </Loaded>
  )
}

function Notification(props: { notification: InboxNotification; onOpen(): void }) {
  const { notification, onOpen } = props
  const { at, automation, line, do: step, link, why, open, read: isRead, rang } = notification
  const external = link?.startsWith('http')
  return (
    <div className={isRead === null ? 'inbox-notice fresh' : 'inbox-notice'}>
      <a className="inbox-notice-open" href={open} onClick={onOpen}>
        <span className="inbox-notice-line">
          {isRead === null && <Dot tone="warn" />}
          <b>{line}</b>
        </span>
        <time dateTime={new Date(at).toISOString()} title={whenOf(at)}>
          {when(at)}
        </time>
        {step && <span>{step}</span>}
        {why && <span className="inbox-quiet">{why}</span>}
        <span className="inbox-quiet" title={rang && rangWords(rang)}>
          {automation.name}
        </span>
      </a>
      {link && (
        <a
          className="k-btn sm"
          href={link}
          onClick={onOpen}
          {...(external && { target: '_blank', rel: 'noreferrer' })}
        >
          Open
        </a>
      )}
    </div>
  )
}

/** How the ringing went on this computer and on the phone. */
function rangWords({ desktop, phone }: NonNullable<InboxNotification['rang']>) {
  return `This computer: ${desktop}. Phones: ${phone}.`
}

async function tellRead(reading: Reading<NotificationList>, id?: string) {
  const ids = id === undefined ? undefined : [id]
  reading.show(await request('POST', '/inbox/notifications/read', { ids }))
}
