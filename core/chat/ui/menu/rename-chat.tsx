import { useState } from 'react'
import { Btn, Dialog, Failed, Field, request, usePress } from '#packages/ui'
import type { ChatSummary } from '../../engine/chats/summaries.ts'
import { pathOf } from '../use-chat.ts'

export function RenameChat(props: { chat: Pick<ChatSummary, 'id' | 'title'>; onClose(): void }) {
  const { chat, onClose } = props
  const [title, setTitle] = useState(chat.title)
  const { press, busy, problem } = usePress()

  async function rename() {
    if (title !== chat.title) await request('PUT', pathOf(chat.id), { title })
    onClose()
  }
  const confirm = () => title.trim() && press(rename)

  return (
    <Dialog
      title="Rename this chat"
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Cancel
          </Btn>
          <Btn kind="go" on={!busy && title.trim() !== ''} onClick={confirm}>
            Rename
          </Btn>
        </>
      }
    >
      <Field label="Name" value={title} onChange={setTitle} onEnter={confirm} />
      <Failed problem={problem} />
    </Dialog>
  )
}
