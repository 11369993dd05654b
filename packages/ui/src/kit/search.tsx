/** A field that narrows what is listed. */
export function Search(props: {
  value: string
  onChange(value: string): void
  placeholder?: string
}) {
  const { value, onChange, placeholder = 'Find' } = props
  return (
    <input
      type="search"
      className="k-search"
      aria-label={placeholder}
      placeholder={placeholder}
      value={value}
      onChange={(event) => onChange(event.target.value)}
    />
  )
}
