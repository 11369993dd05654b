import type { ReactNode } from 'react'
import { Btn } from './btn.tsx'
import { Dialog } from './dialog.tsx'
import { Failed } from './failed.tsx'
import { usePress } from './use-press.ts'

/** Asks before what can’t be taken back, and says what goes. It closes once that is done. */
export function Sure(props: {
  /** "Delete “Trip to Lisbon”?" */
  title: string
  /** What its press is called: "Delete it". */
  yes: string
  onYes(): Promise<unknown>
  onClose(): void
  children?: ReactNode
}) {
  const { title, yes, onYes, onClose, children } = props
  const { press, busy, problem } = usePress()
  const confirm = async () => {
    await onYes()
    onClose()
  }
  return (
    <Dialog
      title={title}
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Don’t
          </Btn>
          <Btn kind="go" on={!busy} onClick={() => press(confirm)}>
            {yes}
          </Btn>
        </>
      }
    >
      {children}
      <Failed problem={problem} />
    </Dialog>
  )
}
