import { useState } from 'react'
import { Btn, Dialog, Failed, Field, usePress } from '#packages/ui'
import { pressHomes } from './use-homes.ts'

/** A new home opens at once, in this window’s place. */
export function NewHome() {
  const [open, setOpen] = useState(false)
  const [name, setName] = useState('')
  const { press, busy, problem } = usePress()
  const make = () => name.trim() && press(() => pressHomes((homes) => homes.make({ name })))
  return (
    <>
      <Btn kind="quiet sm" onClick={() => setOpen(true)}>
        New home
      </Btn>
      {open && (
        <Dialog
          title="New home"
          onClose={() => setOpen(false)}
          foot={
            <Btn kind="go" on={!busy && name.trim() !== ''} onClick={make}>
              Make it
            </Btn>
          }
        >
          <Field
            label="Its name"
            value={name}
            onChange={setName}
            onEnter={make}
            placeholder="Work"
            line="It begins empty, and opens in place of this one."
          />
          <Failed problem={problem} />
        </Dialog>
      )}
    </>
  )
}
