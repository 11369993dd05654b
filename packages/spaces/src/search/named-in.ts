import type { Named } from '#packages/contracts'
import { wordsIn } from './words.ts'

/** The spaces whose names a text says, in its order; `matched` is how it says them. */
export function namedIn(text: string, spaces: Named[]): (Named & { matched: string })[] {
  const sentence = ` ${wordsIn(text).join(' ')} `
  return spaces
    .flatMap(({ id, name }) => {
      const [first] = patternsOf(name)
        .map((matched) => ({ matched, at: sentence.indexOf(` ${matched} `) }))
        .filter(({ at }) => at >= 0)
        .sort((one, other) => one.at - other.at)
      return first ? [{ id, name, ...first }] : []
    })
    .sort((one, other) => one.at - other.at)
    .map(({ at: _, ...space }) => space)
}

/** How people say a name: whole, and without its article. */
function patternsOf(name: string): string[] {
  const words = wordsIn(name)
  const plain =
    words.length > 1 && ['the', 'a', 'an'].includes(words[0] ?? '') ? words.slice(1) : []
  return [words, plain].filter((each) => each.length > 0).map((each) => each.join(' '))
}
