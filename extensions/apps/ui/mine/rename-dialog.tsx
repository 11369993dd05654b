import { useState } from 'react'
import { Btn, Dialog, Failed, Field, request, usePress } from '#packages/ui'
import type { MineView } from '../../engine/types/mine.ts'
import { pathOf } from '../views.ts'
import { useRename } from './use-rename.ts'

/** Gives an extension another id, by which its place and its functions go. */
export function RenameDialog({ own, onClose }: { own: MineView; onClose(): void }) {
  const [to, setTo] = useState(own.id)
  const { press, busy, problem } = usePress()
  const rename = useRename(own)
  const isNew = to.trim() !== '' && to.trim() !== own.id

  async function take() {
    await rename(request<MineView>('POST', pathOf(own.id, 'rename'), { to: to.trim() }))
    onClose()
  }
  const confirm = () => isNew && press(take)
  return (
    <Dialog
      title="Change its id"
      onClose={onClose}
      foot={
        <Btn kind="go" on={isNew && !busy} onClick={confirm}>
          Change it
        </Btn>
      }
    >
      <Field
        label="Id"
        value={to}
        onChange={setTo}
        onEnter={confirm}
        line="Letters and digits. Its functions begin with it, and its code is changed to fit."
      />
      <Failed problem={problem} />
    </Dialog>
  )
}
