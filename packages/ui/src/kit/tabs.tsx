/** The parts of one page, of which one is shown. */
export function Tabs<Value extends string>(props: {
  value: Value
  tabs: { value: Value; label: string }[]
  onChange(value: Value): void
}) {
  return (
    <div className="k-tabs" role="tablist">
      {props.tabs.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          role="tab"
          aria-selected={value === props.value}
          onClick={() => props.onChange(value)}
        >
          {label}
        </button>
      ))}
    </div>
  )
}
