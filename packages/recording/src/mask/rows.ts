import { DIGITS, digitsOf, isAddress, isDemoPhone, isPhone } from './phones.ts'

/** A value, and what it becomes. */
export type Pair = [from: string, to: string]

/** The first thing that is wrong with a row of the table, in words; undefined when it can be used. */
export function rowProblem(row: unknown): string | undefined {
  const { kind, real, demo, words } = Object(row) as Record<string, unknown>
  if (!['chat', 'file', 'value', 'word'].includes(kind as string)) {
    return 'its kind is chat, file, value or word'
  }
  if (!isTexts(real) || !isTexts(demo)) return 'its real and its demo values are lists of texts'
  if (real.length === 0) return 'it has no real value'
  if (real.length !== demo.length) {
    return `it has ${real.length} real values and ${demo.length} demo values: one demo value for each`
  }
  for (const [place, value] of real.entries()) {
    const problem = pairProblem(value.trim(), demo[place]?.trim() ?? '')
    if (problem) return `value ${place + 1}${problem}`
  }
  if (kind === 'chat' && typeof words !== 'string') {
    return 'a chat says what its words become: keep, or a stand-in'
  }
  if (kind !== 'chat' && typeof words === 'string') return 'only a chat has words'
  return undefined
}

function isTexts(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((item) => typeof item === 'string')
}

function pairProblem(real: string, demo: string): string | undefined {
  if (!real || !demo) return ' is empty'
  if (real.toLowerCase() === demo.toLowerCase()) return ' is the same on both sides'
  if (/["\\\p{Cc}\p{Cs}]/u.test(real + demo))
    return ' has a quote, a backslash or a control character'
  if ([...real].length < 3) return ' is shorter than three characters: too short to find safely'
  if (DIGITS.test(real) !== DIGITS.test(demo)) {
    return ': a number becomes a number (an id is digits on both sides)'
  }
  if (isPhone(real) && !isDemoPhone(demo)) {
    return ': a phone number becomes a 555 number (+1 XXX 555 01XX)'
  }
  if (isAddress(real) !== isAddress(demo)) return ': an address becomes an address'
  return undefined
}

/** The pair in every way in which it is written: a phone number also as bare digits. */
export function formsOf(real: string, demo: string): Pair[] {
  const [from, to] = [real.trim(), demo.trim()]
  const forms: Pair[] = [[from, to]]
  if (isPhone(from) && isPhone(to)) {
    const digits: Pair = [digitsOf(from), digitsOf(to)]
    forms.push([`+${digits[0]}`, `+${digits[1]}`], digits)
  }
  const values = forms.map(([value]) => value.toLowerCase())
  return forms.filter((_, place) => values.indexOf(values[place] ?? '') === place)
}

const ENCODINGS: ((text: string) => string)[] = [
  encodeURIComponent,
  encodeURI,
  (text) => encodeURIComponent(text).replaceAll('%20', '+'),
  (text) => encodeURI(text).replaceAll('%20', '+'),
  (text) => new URLSearchParams([['', text]]).toString().slice(1),
]

/** The pair as links and forms encode it. */
export function encodedOf(real: string, demo: string): Pair[] {
  return ENCODINGS.map((encode): Pair => [encode(real), encode(demo)]).filter(
    ([encoded]) => encoded !== real,
  )
}
