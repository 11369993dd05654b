import type { PairsJson } from '../types/index.ts'
import { idsIn, replaceIds } from './ids.ts'

/** Which id of this run stands for which of the recording. */
export class IdPairs {
  #whole = new Map<string, string>()
  /** By prefix and tail: a request keeps its ids without their time. */
  #byTail = new Map<string, string>()

  get size(): number {
    return this.#whole.size + this.#byTail.size
  }

  /** `now` has its ids whole. Answers whether anything new was paired. */
  pair(now: unknown, recorded: unknown): boolean {
    const own = idsIn(now)
    const theirs = idsIn(recorded)
    const alike =
      own.length === theirs.length && own.every(({ prefix }, at) => prefix === theirs[at]?.prefix)
    // A guess would name the wrong thing.
    if (!alike) return false

    let news = false
    for (const [at, { id, prefix, tail, time }] of theirs.entries()) {
      const ours = own[at]
      if (ours?.time === undefined || tail === undefined || id === ours.id) continue
      const [pairs, name] =
        time === undefined ? [this.#byTail, `${prefix}-${tail}`] : [this.#whole, id]
      if (pairs.get(name) === ours.id) continue
      pairs.set(name, ours.id)
      news = true
    }
    return news
  }

  /** A recorded text, naming this run’s ids. */
  echo(text: string): string {
    if (!this.size) return text
    return replaceIds(
      text,
      ({ id, prefix, tail }) => this.#whole.get(id) ?? this.#byTail.get(`${prefix}-${tail}`) ?? id,
    )
  }

  /** Takes in another process’s pairs; the later ones win. */
  merge({ whole = [], byTail = [] }: Partial<PairsJson>): void {
    for (const [recorded, played] of whole) this.#whole.set(recorded, played)
    for (const [recorded, played] of byTail) this.#byTail.set(recorded, played)
  }

  toJSON(): PairsJson {
    return { whole: [...this.#whole], byTail: [...this.#byTail] }
  }
}
