/** A field with its label above it. */
export function Field(props: {
  label?: string
  value: string
  onChange(value: string): void
  /** Return was pressed. */
  onEnter?(): void
  placeholder?: string
  /** A key or passcode: its letters aren’t shown. */
  secret?: boolean
}) {
  const { label, value, onChange, placeholder, secret } = props
  return (
    <label className="k-field">
      {label}
      <input
        type={secret ? 'password' : 'text'}
        value={value}
        placeholder={placeholder}
        onChange={(event) => onChange(event.target.value)}
      />
    </label>
  )
}
