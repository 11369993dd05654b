import { useId } from 'react'
import { MARKS } from '../shell/mark.ts'
import { Mark } from './mark.tsx'

/** One of many, with its label above it. */
export function Select<Value extends string>(props: {
  label?: string
  /** What it is called where no label stands above it. */
  name?: string
  value: Value
  options: { value: Value; label: string }[]
  onChange(value: Value): void
  /** False when it can’t be changed now. */
  on?: boolean
}) {
  const { label, name, value, options, onChange, on = true } = props
  const id = useId()
  return (
    <div className="k-field">
      {label && <label htmlFor={id}>{label}</label>}
      <span className="k-select">
        <select
          id={id}
          aria-label={name}
          value={value}
          disabled={!on}
          onChange={(event) => onChange(event.target.value as Value)}
        >
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </select>
        <Mark mark={MARKS.DOWN} size={12} />
      </span>
    </div>
  )
}
