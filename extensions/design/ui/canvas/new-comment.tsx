import { useState } from 'react'
import { Btn, Dialog, Failed, Field, usePress } from '#packages/ui'
import type { DesignDetail, ScreenView } from '../../engine/types/views.ts'
import { useDesign } from '../views.ts'
import type { CommentPlace } from './use-page-talk.ts'

/** A comment on the place of a screen that was pressed. */
export function NewComment(props: {
  design: DesignDetail
  screen: ScreenView
  at: CommentPlace
  onClose(): void
}) {
  const { design, screen, at, onClose } = props
  const [text, setText] = useState('')
  const { post } = useDesign(design.id)
  const { press, busy, problem } = usePress()
  async function add() {
    await post(['screens', screen.id, 'comments'], { ...at, text, target: design.on })
    onClose()
  }
  return (
    <Dialog
      title={`Comment on ${screen.name}`}
      onClose={onClose}
      foot={
        <Btn kind="go" on={!busy && text.trim() !== ''} onClick={() => press(add)}>
          Add
        </Btn>
      }
    >
      <Field label="What should change here?" value={text} onChange={setText} long />
      <Failed problem={problem} />
    </Dialog>
  )
}
