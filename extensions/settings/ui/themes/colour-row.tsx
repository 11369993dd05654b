import { useEffect, useId, useRef } from 'react'
import { MARKS, MarkBtn } from '#packages/ui'

/** One colour. Dragging it is one change, at its end. */
export function ColourRow(props: {
  label: string
  /** Undefined where the theme follows the computer, or the text. */
  colour?: string
  source?: string
  /** It isn’t its source’s. */
  changed: boolean
  /** Null for the source’s own. */
  onPick(colour: string | null): void
}) {
  const { label, colour, source, changed, onPick } = props
  const id = useId()
  const field = useRef<HTMLInputElement>(null)
  const pick = useRef(onPick)
  useEffect(() => {
    pick.current = onPick
  })
  useEffect(() => {
    const input = field.current
    // React’s own onChange comes with each step of the way.
    const end = () => {
      if (!input) return
      const { value, defaultValue } = input
      // It shows what the theme has, also when that can’t be changed.
      input.value = defaultValue
      pick.current(value)
    }
    input?.addEventListener('change', end)
    return () => input?.removeEventListener('change', end)
  }, [])
  useEffect(() => {
    if (!field.current) return
    field.current.defaultValue = colour ?? '#808080'
    field.current.value = field.current.defaultValue
  }, [colour])
  return (
    <div className="settings-colour">
      <label htmlFor={id}>{label}</label>
      <span className="settings-quiet">{colour?.toLowerCase() ?? 'By itself'}</span>
      {changed && (
        <>
          <i style={{ background: source }} title={`Before: ${source ?? 'by itself'}`} />
          <MarkBtn
            mark={MARKS.UNDO}
            label={`${label}: back to ${source ?? 'what it was'}`}
            onClick={() => {
              onPick(null)
              // The press goes away with the change.
              field.current?.focus()
            }}
          />
        </>
      )}
      <input ref={field} id={id} type="color" className={colour ? undefined : 'none'} />
    </div>
  )
}
