/** One of a few, side by side. */
export function Seg<Value extends string>(props: {
  value: Value
  options: { value: Value; label: string }[]
  onChange(value: Value): void
}) {
  return (
    <span className="k-seg">
      {props.options.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          aria-pressed={value === props.value}
          onClick={() => props.onChange(value)}
        >
          {label}
        </button>
      ))}
    </span>
  )
}
