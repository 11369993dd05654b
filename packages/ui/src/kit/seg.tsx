import { useId } from 'react'

/** One of a few, side by side. */
export function Seg<Value extends string>(props: {
  value: Value
  options: { value: Value; label: string }[]
  onChange(value: Value): void
  /** What is chosen, for screen readers. */
  label?: string
}) {
  const name = useId()
  return (
    <span className="k-seg" role="radiogroup" aria-label={props.label}>
      {props.options.map(({ value, label }) => (
        <label key={value}>
          <input
            type="radio"
            name={name}
            checked={value === props.value}
            onChange={() => props.onChange(value)}
          />
          {label}
        </label>
      ))}
    </span>
  )
}
