import { MARKS } from '../shell/mark.ts'
import { Mark } from './mark.tsx'

/** A field that narrows what is listed. */
export function Search(props: {
  value: string
  onChange(value: string): void
  placeholder?: string
}) {
  const { value, onChange, placeholder = 'Find' } = props
  return (
    <label className="k-search">
      <Mark mark={MARKS.SEARCH} size={14} />
      <input
        type="search"
        aria-label={placeholder}
        placeholder={placeholder}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </label>
  )
}
