import { hasLongNumber } from '../normal/long-numbers.ts'
import { setMember } from '../normal/set-member.ts'
import type { MaskSpan } from '../types/index.ts'
import { swapBase64 } from './base64.ts'
import { EDGE_AFTER, EDGE_BEFORE, escapedEdge } from './edge.ts'
import { jsonLine } from './json-line.ts'
import { swapLiterals } from './json-literals.ts'
import { DIGITS } from './phones.ts'
import { encodedOf, type Pair } from './rows.ts'

type Hook = (object: Record<string, unknown>) => Record<string, unknown>

/** How deep base64 within base64 is looked into. */
const DEEPEST = 2

/** Puts one value of each pair in the other’s place, in whatever it is handed. */
export class Swap {
  readonly #pairs = new Map<string, string>()
  readonly #encoded = new Map<string, string>()
  readonly #matcher: RegExp | undefined
  readonly #hook: Hook | undefined

  /** `hook` is applied to each plain object after its values were swapped. */
  constructor(pairs: Pair[], hook?: Hook) {
    for (const [from, to] of pairs) {
      this.#pairs.set(from.toLowerCase(), to)
      for (const [encoded, becomes] of encodedOf(from, to)) {
        const key = encoded.toLowerCase()
        if (!this.#encoded.has(key)) this.#encoded.set(key, becomes)
      }
    }
    this.#matcher = matcherOf([...this.#pairs.keys(), ...this.#encoded.keys(), ...longer(pairs)])
    this.#hook = hook
  }

  /** Every value that is looked for, encoded ones too, in small letters. */
  get from(): string[] {
    return [...this.#pairs.keys(), ...this.#encoded.keys()]
  }

  /** Also where values are percent-encoded, or in base64 up to two levels deep. */
  text(text: string, depth = 0): string {
    if (!this.#matcher || !text) return text
    let swapped = ''
    let done = 0
    for (const { at, end, to } of this.spans(text)) {
      swapped += text.slice(done, at) + to
      done = end
    }
    swapped += text.slice(done)
    return depth < DEEPEST ? swapBase64(swapped, (inner) => this.text(inner, depth + 1)) : swapped
  }

  spans(text: string): MaskSpan[] {
    const matcher = this.#matcher
    const spans: MaskSpan[] = []
    if (!matcher) return spans
    matcher.lastIndex = 0
    for (let match = matcher.exec(text); match; match = matcher.exec(text)) {
      const [value] = match
      const at = match.index
      const to = this.#becomes(value)
      if (to !== undefined && escapedEdge(text, at)) spans.push({ at, end: at + value.length, to })
      // Another value may begin within this one. A whole character on, or it matches here again.
      else matcher.lastIndex = at + ((text.codePointAt(at) ?? 0) > 0xffff ? 2 : 1)
    }
    return spans
  }

  number(number: number): number {
    const to = Number.isSafeInteger(number) ? this.#pairs.get(String(number)) : undefined
    return to !== undefined && DIGITS.test(to) ? Number(to) : number
  }

  value(value: unknown): unknown {
    if (typeof value === 'string') return this.text(value)
    if (typeof value === 'number') return this.number(value)
    if (Array.isArray(value)) return value.map((item) => this.value(item))
    if (!isPlainObject(value)) return value
    const swapped: Record<string, unknown> = {}
    for (const [name, member] of Object.entries(value)) {
      setMember(swapped, this.text(name), this.value(member))
    }
    return this.#hook?.(swapped) ?? swapped
  }

  words(text: string): string {
    if ((!this.#matcher && !this.#hook) || !text) return text
    const json = this.#json(text)
    if (json !== undefined) return json
    if (!/[[{]/.test(text)) return this.text(text)
    return text
      .split('\n')
      .map((line) => this.#line(line))
      .join('\n')
  }

  #becomes(value: string): string | undefined {
    const key = value.toLowerCase()
    return this.#pairs.get(key) ?? this.#encoded.get(key)
  }

  #line(line: string): string {
    const { lead = '', json = '' } = jsonLine(line) ?? {}
    const swapped = json && this.#json(json)
    return swapped ? lead + swapped : this.text(line)
  }

  /** Undefined for what isn’t an object’s or a list’s JSON. */
  #json(text: string): string | undefined {
    const json = text.trim()
    if (!/^[[{]/.test(json)) return undefined
    let value: unknown
    try {
      value = JSON.parse(json)
    } catch {
      return undefined
    }
    // A parse would round its ids.
    if (hasLongNumber(json)) return swapLiterals(text, (literal) => this.text(literal))
    const swapped = JSON.stringify(this.value(value))
    return swapped === JSON.stringify(value) ? text : text.replace(json, () => swapped)
  }
}

/** One for all values, the longest first: of two that begin at one place the longer one counts. */
function matcherOf(values: string[]): RegExp | undefined {
  if (values.length === 0) return undefined
  const longestFirst = [...new Set(values)].sort((a, b) => b.length - a.length)
  const any = longestFirst.map((value) => RegExp.escape(value)).join('|')
  return new RegExp(`${EDGE_BEFORE}(?:${any})${EDGE_AFTER}`, 'giu')
}

/** “İ” becomes two characters in small letters, by which no pattern finds it. */
function longer(pairs: Pair[]): string[] {
  return pairs.map(([from]) => from).filter((from) => from.toLowerCase().length > from.length)
}

/** Made from JSON or as a plain record: bytes, keys of a session and the like stay whole. */
function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false
  const prototype: unknown = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}
