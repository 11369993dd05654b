import type { ReactNode } from 'react'
import { Btn, Dialog, Failed, usePress } from '#packages/ui'

/** Asks before something that no Undo brings back. */
export function AskFirst(props: {
  title: string
  /** What the yes does, and what it doesn’t. */
  children: ReactNode
  /** The yes: "Remove". */
  yes: string
  onYes(): Promise<unknown>
  onClose(): void
}) {
  const { title, children, yes, onYes, onClose } = props
  const { press, busy, problem } = usePress()
  async function confirm() {
    await onYes()
    onClose()
  }
  return (
    <Dialog
      title={title}
      onClose={onClose}
      foot={
        <>
          <Btn kind="go" on={!busy} onClick={() => press(confirm)}>
            {yes}
          </Btn>
          <Btn kind="quiet" onClick={onClose}>
            Cancel
          </Btn>
        </>
      }
    >
      <p className="tessary-plain">{children}</p>
      <Failed problem={problem} />
    </Dialog>
  )
}
