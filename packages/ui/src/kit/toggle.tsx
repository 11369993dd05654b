/** On or off. */
export function Toggle(props: {
  on: boolean
  onChange(on: boolean): void
  label: string
  /** What it does, under the label. */
  line?: string
  /** False when it can’t be changed now. */
  free?: boolean
}) {
  const { on, onChange, label, line, free = true } = props
  return (
    <label className="k-toggle">
      <span>
        {label}
        {line && <small>{line}</small>}
      </span>
      <input
        type="checkbox"
        role="switch"
        checked={on}
        aria-checked={on}
        disabled={!free}
        onChange={(event) => onChange(event.target.checked)}
      />
    </label>
  )
}
