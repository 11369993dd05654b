import { useState } from 'react'
import { Btn, Dialog, Failed, Field, usePress } from '#packages/ui'
import type { Group, PressTessary } from '../views.ts'

export function RenameGroup(props: { group: Group; press: PressTessary; onClose(): void }) {
  const { group, press, onClose } = props
  const renaming = usePress()
  const [name, setName] = useState(group.unnamed ? '' : group.name)
  async function rename() {
    await press(['groups', group.id, 'rename'], { name })
    onClose()
  }
  const confirm = () => renaming.press(rename)
  return (
    <Dialog
      title="Rename this group"
      onClose={onClose}
      foot={
        <Btn kind="go" on={!renaming.busy} onClick={confirm}>
          Rename
        </Btn>
      }
    >
      <Field
        label="Name"
        value={name}
        line="Everybody in it sees it."
        onChange={setName}
        onEnter={confirm}
      />
      <Failed problem={renaming.problem} />
    </Dialog>
  )
}
