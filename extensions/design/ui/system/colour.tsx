import { useEffect, useRef } from 'react'
import { Failed, usePress } from '#packages/ui'
import type { ColourEntry } from '../../engine/types/system-view.ts'
import type { OpenDesign } from '../views.ts'

/** A colour of the design, light and dark. */
export function Colour({ colour, open }: { colour: ColourEntry; open: OpenDesign }) {
  const { name, label, light, dark } = colour
  const { press, busy, problem } = usePress()
  const set = (values: object) => press(() => open.post('tokens', { name, ...values }))
  return (
    <div className="design-colour">
      <span title={name}>{label}</span>
      <Well
        label={`${label}, light`}
        value={light}
        on={!busy}
        onValue={(next) => set({ light: next })}
      />
      {dark && (
        <Well
          label={`${label}, dark`}
          value={dark}
          on={!busy}
          onValue={(next) => set({ dark: next })}
        />
      )}
      <Failed problem={problem} />
    </div>
  )
}

/** One colour to pick. While it is dragged nothing is changed; its end is one change. */
function Well(props: { label: string; value: string; on: boolean; onValue(value: string): void }) {
  const { label, value, on, onValue } = props
  const field = useRef<HTMLInputElement>(null)
  const take = useRef(onValue)
  useEffect(() => {
    take.current = onValue
  })
  useEffect(() => {
    const input = field.current
    if (!input) return
    // React’s own onChange hears each step of a drag.
    const end = () => take.current(input.value)
    input.addEventListener('change', end)
    return () => input.removeEventListener('change', end)
  }, [])
  return (
    <input
      key={value}
      ref={field}
      type="color"
      aria-label={label}
      defaultValue={value}
      disabled={!on}
    />
  )
}
