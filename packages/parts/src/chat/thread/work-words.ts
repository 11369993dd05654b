import { usd } from '#packages/contracts'
import type { Work } from '../items.ts'

/** The quiet facts of a card: how far it came, how big it is, who does it, what it costs. */
export function factsOfWork(work: Work): string[] {
  const { state, sofar, size, result, ended, by, cost } = work
  const came = state === 'working' ? sofar && `${tick(sofar.mark)}${sofar.text}` : result
  const price = cost === undefined || (cost === 0 && by) ? undefined : usd(cost)
  return withoutRepeats([came, ended, size, by && `${by.name}, ${by.tier}`, price])
}

/** What is told in whole sentences. Some cards get the same words by two ways. */
export function wordsOfWork({ end, told }: Work, onStage: readonly string[]): string[] {
  return withoutRepeats([told, end?.said, ...onStage])
}

/** Each text that no other holds. */
function withoutRepeats(texts: readonly (string | undefined)[]): string[] {
  const given = texts.flatMap((text) => text || [])
  return given.filter(
    (text, at) =>
      !given.some((other, place) => other.includes(text) && (other !== text || place < at)),
  )
}

/** A count or a dollar sign stands in the words too. */
function tick(mark: string | number) {
  return /^[\d$]/.test(String(mark)) ? '' : `${mark} `
}
