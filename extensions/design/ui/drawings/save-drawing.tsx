import { useState } from 'react'
import { Btn, Dialog, Failed, Field, request, say, usePress } from '#packages/ui'
import type { VariationEntry } from '../../engine/types/views.ts'
import { pathOf } from '../views.ts'

/** Saves a drawing as a file elsewhere on this computer. */
export function SaveDrawing(props: { design: string; variation: VariationEntry; onClose(): void }) {
  const { design, variation, onClose } = props
  const [to, setTo] = useState('')
  const { press, busy, problem } = usePress()
  async function save() {
    const body = { variation: variation.file, to: to.trim() }
    const { said: line } = await request<{ said: string }>(
      'POST',
      pathOf(design, 'svg', 'save'),
      body,
    )
    onClose()
    say({ line })
  }
  const confirm = () => to.trim() && press(save)
  return (
    <Dialog
      title={`Save ${variation.name}`}
      onClose={onClose}
      foot={
        <Btn kind="go" on={!busy && to.trim() !== ''} onClick={confirm}>
          Save
        </Btn>
      }
    >
      <Field
        label="Where on this computer?"
        value={to}
        onChange={setTo}
        onEnter={confirm}
        line={`Its whole path, ending in .svg. It lies at ${variation.path} now.`}
      />
      <Failed problem={problem} />
    </Dialog>
  )
}
