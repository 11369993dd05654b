import type { ReactNode } from 'react'
import { Btn, Failed, Field, usePress } from '#packages/ui'

/** A field with the press that takes what was typed, which Return presses too. */
export function FieldPress(props: {
  label: string
  value: string
  onChange(value: string): void
  placeholder?: string
  secret?: boolean
  line?: string
  wrong?: string
  /** The words of its press. */
  press: string
  /** False when what is typed can’t be taken. */
  on: boolean
  onPress(): Promise<unknown>
  /** Further presses beside it. */
  children?: ReactNode
}) {
  const { press: label, on, onPress, children, ...field } = props
  const { press, busy, problem } = usePress()
  const take = () => on && press(onPress)
  return (
    <>
      <div className="settings-key">
        <Field {...field} onEnter={take} />
        <Btn on={on && !busy} onClick={take}>
          {label}
        </Btn>
        {children}
      </div>
      <Failed problem={problem} />
    </>
  )
}
