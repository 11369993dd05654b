import { usd } from '#packages/contracts'
import type { Work } from '../items.ts'
import type { StageShown } from './stage.ts'

/** The quiet facts of a card: how far it came, how big it is, who does it, what it costs. */
export function factsOfWork(work: Work, { words }: Pick<StageShown, 'words'>): string[] {
  const { state, sofar, size, result, ended, on, waitsFor, by, cost } = work
  const came = state === 'working' ? sofar && `${tick(sofar.mark)}${sofar.text}` : (ended ?? result)
  // A count of what was to come says nothing beside what came.
  const big = came && /^\d/.test(size ?? '') ? undefined : size
  const price = cost === undefined || (cost === 0 && by) ? undefined : usd(cost)
  const sentences = wordsOfWork(work, { words })
  const facts = [
    came,
    big,
    typeof on === 'string' ? `on ${on}` : undefined,
    typeof waitsFor === 'string' ? `waits for ${waitsFor}` : undefined,
    by && `${by.name}, ${by.tier}`,
    price,
  ]
  return withoutRepeats(facts).filter((fact) => !sentences.includes(fact))
}

/** What is told in whole sentences. Some cards get the same words by two ways. */
export function wordsOfWork({ end, told }: Work, { words }: Pick<StageShown, 'words'>): string[] {
  return withoutRepeats([told, end?.said, ...words])
}

/** Each text that no other holds. */
function withoutRepeats(texts: readonly (string | undefined)[]): string[] {
  const filled = texts.flatMap((text) => text || [])
  return filled.filter(
    (text, at) =>
      !filled.some((other, place) => other.includes(text) && (other !== text || place < at)),
  )
}

/** A count or a dollar sign stands in the words too. */
function tick(mark: string | number) {
  return /^[\d$]/.test(String(mark)) ? '' : `${mark} `
}
