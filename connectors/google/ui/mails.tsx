import type { InboxView } from '#packages/engine'
import {
  Message,
  type MessageShown,
  PressPick,
  PressWords,
  type ServiceViewProps,
} from '#packages/parts/src/message/index.ts'
import { Pill, Press } from '#packages/ui'

/** What `inbox/mail-view.ts` makes of a thread. */
export interface MailsShown extends InboxView {
  subject: string
  labels: string[]
  mails: (MessageShown & { id: string; address?: string; to?: string })[]
  /** The person’s own labels. */
  labelChoices?: { id: string; name: string; on: boolean }[]
}

/** A thread of mails, and what one does with it in Gmail. */
export function Mails({ view, press }: ServiceViewProps<MailsShown>) {
  const { subject, labels, mails, labelChoices = [], presses = {} } = view
  const own = labelChoices.filter(({ on }) => on).map(({ name }) => name)
  return (
    <section className="google-mails">
      <header>
        <h1>{subject || '(no subject)'}</h1>
        {[...labels, ...own].map((label) => (
          <Pill key={label}>{label}</Pill>
        ))}
      </header>
      {mails.map(({ id, address, to, ...mail }) => (
        <Message
          key={id}
          message={mail}
          note={[address, to && `to ${to}`].filter(Boolean).join(' ')}
        />
      ))}
      <div className="p-presses">
        {presses.replyAll && (
          <PressWords
            label="Reply to all"
            fields={[
              {
                name: 'text',
                label: 'Your reply',
                long: true,
                line: `Goes to ${String(presses.replyAll.input.to)}`,
              },
            ]}
            onSend={(words) => press('replyAll', words)}
          />
        )}
        {presses.forward && (
          <PressWords
            label="Forward"
            fields={[
              { name: 'to', label: 'To' },
              {
                name: 'text',
                label: 'Your words',
                long: true,
                free: true,
                line: 'The last mail follows under them. You can leave it empty.',
              },
            ]}
            onSend={(words) => press('forward', { text: '', ...words })}
          />
        )}
        {presses.archive && (
          <Press label="Archive in Gmail" kind="sm" onPress={() => press('archive')} />
        )}
        {presses.unread && <Press label="Mark unread" kind="sm" onPress={() => press('unread')} />}
        {presses.label && (
          <PressPick
            label="Labels"
            choices={labelChoices.map(({ id, name, on }) => ({ id, label: name, on }))}
            onPick={({ id, on }) => press('label', on ? { remove: [id] } : { add: [id] })}
          />
        )}
      </div>
    </section>
  )
}
