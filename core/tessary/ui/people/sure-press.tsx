import { type ReactNode, useState } from 'react'
import { Btn, Sure } from '#packages/ui'

/** A press that asks first: no Undo brings back what it does. */
export function SurePress(props: {
  label: string
  /** "Cancel this invite?" */
  title: string
  yes: string
  onYes(): Promise<unknown>
  /** What the yes does, and what it doesn’t. */
  children: ReactNode
}) {
  const { label, title, yes, onYes, children } = props
  const [isAsking, setIsAsking] = useState(false)
  return (
    <>
      <Btn kind="quiet sm" onClick={() => setIsAsking(true)}>
        {label}
      </Btn>
      {isAsking && (
        <Sure title={title} yes={yes} onYes={onYes} onClose={() => setIsAsking(false)}>
          <p className="tessary-plain">{children}</p>
        </Sure>
      )}
    </>
  )
}
