import { type KeyboardEvent, useSyncExternalStore } from 'react'
import { missing } from '#packages/contracts'
import { draftUnder } from '#packages/parts/src/chat/index.ts'
import { Btn, Failed, isReturn, request, say, when } from '#packages/ui'
import type { ItemView } from '../../engine/types.ts'
import { pathOfItem } from '../use-item.ts'
import type { OpenedProps } from './item-opened.tsx'

/** The Inbox holds a reply for so long, so that it can be taken back. */
const HELD_MS = 5_000

/** Answers in the message’s own service, as the person. */
export function Reply({ id, view, reading }: OpenedProps) {
  const draft = draftUnder(`reply ${id}`)
  const { words, sending, problem } = useSyncExternalStore(draft.onChange, draft.now)
  const { sent } = view
  const { sender = 'them' } = view.item

  const send = () =>
    void draft.send(async (text) => {
      const after = await request<ItemView | null>('POST', `${pathOfItem(id)}/reply`, { text })
      if (!after) throw missing('This message isn’t here any more.')
      reading.show(after)
      say({ line: 'Sending your reply', forMs: HELD_MS, undo: () => takeBack(text) })
    })

  async function takeBack(text: string) {
    const after = await request<ItemView | null>('POST', `${pathOfItem(id)}/undo`)
    reading.show(after)
    if (after?.sent) say({ line: 'It had gone out already.' })
    else draft.change({ words: text })
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isReturn(event)) return
    event.preventDefault()
    send()
  }

  return (
    <div className="inbox-reply">
      {sent && (
        <p className="inbox-quiet">
          You replied {when(sent.at)}: “{sent.text}”
        </p>
      )}
      <Failed problem={problem} />
      <div className="inbox-reply-box">
        <textarea
          aria-label="Reply"
          placeholder={sender.length < 40 ? `Reply to ${sender}` : 'Reply'}
          rows={1}
          value={words}
          onChange={(event) => draft.change({ words: event.target.value })}
          onKeyDown={onKeyDown}
        />
        <Btn kind="go sm" on={!sending && words.trim() !== ''} onClick={send}>
          Send
        </Btn>
      </div>
    </div>
  )
}
