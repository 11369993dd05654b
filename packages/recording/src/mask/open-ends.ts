import { escapedEdge, LOOKED_BACK } from './edge.ts'

/** Tells which texts that are still being written may end within a value. */
export class OpenEnds {
  readonly #values: string[]
  readonly #longest: number
  readonly #ends = new Map<string, string>()
  readonly #open = new Set<string>()

  /** Of values in small letters. */
  constructor(values: readonly string[]) {
    this.#values = values.toSorted()
    this.#longest = values.reduce((longest, value) => Math.max(longest, value.length), 0)
  }

  add(channel: string, text: string): void {
    const end = ((this.#ends.get(channel) ?? '') + text).slice(-this.#longest - LOOKED_BACK)
    this.#ends.set(channel, end)
    if (this.#isOpen(end)) this.#open.add(channel)
    else this.#open.delete(channel)
  }

  any(): boolean {
    return this.#open.size > 0
  }

  /** A whole value counts too: only the next character tells whether it ends there. */
  #isOpen(end: string): boolean {
    for (let at = Math.max(0, end.length - this.#longest); at < end.length; at++) {
      if (this.#begins(end.slice(at).toLowerCase()) && escapedEdge(end, at)) return true
    }
    return false
  }

  /** Whether a value begins so: it would be the first one in order that isn’t before this text. */
  #begins(text: string): boolean {
    let low = 0
    let high = this.#values.length
    while (low < high) {
      const middle = (low + high) >>> 1
      if ((this.#values[middle] ?? '') < text) low = middle + 1
      else high = middle
    }
    return this.#values[low]?.startsWith(text) ?? false
  }
}
