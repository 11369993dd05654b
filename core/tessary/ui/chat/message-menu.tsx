import { useState } from 'react'
import { problemOf } from '#packages/contracts'
import { Drop, MARKS, Mark, Menu, type MenuItem, Sure, say } from '#packages/ui'
import type { MessageShown } from '../views.ts'
import { Forward } from './forward.tsx'
import { PickEmoji } from './pick-emoji.tsx'
import type { TalkAround } from './talk.ts'

/** What can be done with a message. */
export function MessageMenu({ message, talk }: { message: MessageShown; talk: TalkAround }) {
  const { id, mine, words, notice } = message
  const { presses, view, onReply } = talk
  const [open, setOpen] = useState<'forward' | 'delete'>()
  const close = () => setOpen(undefined)

  const items: MenuItem[] = []
  if (onReply) {
    items.push({ label: 'Reply', mark: MARKS.UNDO, onClick: () => onReply(message) })
  }
  if (!notice) {
    items.push({ label: 'Forward', mark: MARKS.SEND, onClick: () => setOpen('forward') })
  }
  if (words) items.push({ label: 'Copy', mark: MARKS.COPY, onClick: () => copy(words) })
  items.push({
    label: 'Delete here',
    mark: MARKS.TRASH,
    bad: true,
    onClick: () => setOpen('delete'),
  })

  return (
    <span className="tessary-presses">
      {onReply && !mine && presses.chat !== 'self' && (
        <Drop label="React" face={<span aria-hidden>☺</span>}>
          {(closeSheet) => (
            <PickEmoji
              onPick={(emoji) => {
                closeSheet()
                tellFailure(presses.react(id, emoji))
              }}
            />
          )}
        </Drop>
      )}
      <Menu label="More of this message" items={items}>
        <Mark mark={MARKS.MORE} />
      </Menu>
      {open === 'forward' && <Forward from={presses.chat} id={id} view={view} onClose={close} />}
      {open === 'delete' && (
        <Sure
          title="Delete this message here?"
          yes="Delete"
          onYes={() => presses.forget(id)}
          onClose={close}
        >
          <p className="tessary-plain">
            It goes from this device alone. Your other devices, and whoever else has it, keep it.
          </p>
        </Sure>
      )}
    </span>
  )
}

function copy(words: string) {
  tellFailure(navigator.clipboard.writeText(words).then(() => say({ line: 'Copied.' })))
}

/** The menu has closed by the time that a press may fail. */
function tellFailure(work: Promise<unknown>) {
  work.catch((error) => say({ line: problemOf(error).line }))
}
