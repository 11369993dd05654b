import { useState } from 'react'
import { Btn, Dialog, Failed, Field, usePress } from '#packages/ui'

/** Asks for another name, and closes once it was taken. */
export function NameDialog(props: {
  title: string
  name: string
  onName(name: string): Promise<unknown>
  onClose(): void
}) {
  const { title, onName, onClose } = props
  const [name, setName] = useState(props.name)
  const { press, busy, problem } = usePress()
  const isNew = name.trim() !== '' && name.trim() !== props.name
  async function take() {
    await onName(name.trim())
    onClose()
  }
  const confirm = () => isNew && press(take)
  return (
    <Dialog
      title={title}
      onClose={onClose}
      foot={
        <Btn kind="go" on={!busy && isNew} onClick={confirm}>
          Rename
        </Btn>
      }
    >
      <Field label="Name" value={name} onChange={setName} onEnter={confirm} />
      <Failed problem={problem} />
    </Dialog>
  )
}
