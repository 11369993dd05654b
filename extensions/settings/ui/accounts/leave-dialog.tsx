import type { ReactNode } from 'react'
import { Btn, Dialog, Press } from '#packages/ui'

/** Asks before something is taken away that nothing brings back. */
export function LeaveDialog(props: {
  title: string
  /** The words of its press. */
  press: string
  onPress(): Promise<unknown>
  onClose(): void
  children: ReactNode
}) {
  const { title, press, onPress, onClose, children } = props
  return (
    <Dialog
      title={title}
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Keep it
          </Btn>
          <Press label={press} kind="go" onPress={onPress} />
        </>
      }
    >
      {children}
    </Dialog>
  )
}
