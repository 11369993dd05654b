/** On or off. */
export function Toggle(props: { on: boolean; onChange(on: boolean): void; label: string }) {
  const { on, onChange, label } = props
  return (
    <label className="k-toggle">
      <input type="checkbox" checked={on} onChange={(event) => onChange(event.target.checked)} />
      {label}
    </label>
  )
}
