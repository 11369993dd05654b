import { Btn, Failed, usePress } from '#packages/ui'

/** A button whose press asks something of the engine. Why it failed stands beside it. */
export function Press(props: {
  label: string
  kind?: 'go sm' | 'sm' | 'quiet sm'
  /** A quiet word after the label, such as its price. */
  note?: string
  onPress(): Promise<unknown> | undefined
}) {
  const { label, kind = 'sm', note, onPress } = props
  const { press, busy, problem } = usePress()
  return (
    <>
      <Btn kind={kind} on={!busy} onClick={() => press(async () => onPress())}>
        {label}
        {note && <small className="c-price">{note}</small>}
      </Btn>
      <Failed problem={problem} />
    </>
  )
}
