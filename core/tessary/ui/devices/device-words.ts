import { momentWords } from '../moment-words.ts'
import type { Device } from './views.ts'

const FORMS: Record<string, string> = {
  macbook: 'laptop',
  laptop: 'laptop',
  mini: 'desktop computer',
  desktop: 'desktop computer',
  compute: 'machine',
  phone: 'phone',
  tablet: 'tablet',
}

const SYSTEMS: Record<string, string> = { mac: 'macOS', linux: 'Linux', windows: 'Windows' }

/** "Laptop, macOS"; "Phone, Safari". */
export function kindWords({ form, system, browser }: Omit<Device, 'id' | 'name'>): string {
  const kind = (form && FORMS[form]) || 'device'
  const more = browser ?? (system && SYSTEMS[system])
  return [kind.replace(/^./, (letter) => letter.toUpperCase()), more].filter(Boolean).join(', ')
}

/** How it came onto the person’s list. */
export function signedWords({ joined, signed }: Device): string | undefined {
  if (signed?.root) return 'your list began with it'
  const day = joined === undefined ? '' : `, ${momentWords(joined)}`
  return signed && `added by ${signed.by}${day}`
}

export function deviceName({ name, form }: Pick<Device, 'name' | 'form'>): string {
  return name || `A ${(form && FORMS[form]) || 'device'} without a name`
}
