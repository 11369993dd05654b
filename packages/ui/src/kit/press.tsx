import { Btn } from './btn.tsx'
import { Failed } from './failed.tsx'
import { usePress } from './use-press.ts'

/** A press that asks something of the engine. Why it failed stands beside it. */
export function Press(props: {
  label: string
  kind?: 'go' | 'quiet' | 'go sm' | 'sm' | 'quiet sm'
  /** A quiet word after the label, such as its price. */
  note?: string
  /** False when it can’t be pressed now. */
  on?: boolean
  /** What it is called where its label alone doesn’t tell it from others beside it. */
  name?: string
  onPress(): Promise<unknown> | undefined
}) {
  const { label, kind, note, on = true, name, onPress } = props
  const { press, busy, problem } = usePress()
  return (
    <>
      <Btn kind={kind} on={on && !busy} name={name} onClick={() => press(async () => onPress())}>
        {label}
        {note && <small>{note}</small>}
      </Btn>
      <Failed problem={problem} />
    </>
  )
}
