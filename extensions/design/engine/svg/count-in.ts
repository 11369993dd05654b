const NUMBERS = new Map([
  ...['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'].map(
    (word, i) => [word, i + 1] as const,
  ),
  ['twelve', 12],
  ['a couple', 2],
  ['a few', 3],
])

const NUMBER = `${[...NUMBERS.keys()].join('|')}|\\d{1,2}`
const DRAWINGS =
  'variations?|versions?|options?|marks?|logos?|icons?|drawings?|ideas?|ones?|more|takes?|svgs?|like'
const ASKED = new RegExp(
  `(?<!\\S)(${NUMBER})(?:\\s+(?:more|other|new|different))?(?:\\s+[^\\s]+){0,2}?\\s+(?:${DRAWINGS})\\b`,
)

/** How many drawings words ask for: "a couple of logos" is 2. Undefined when they don’t say. */
export function countIn(words: string): number | undefined {
  const word = ASKED.exec(words.toLowerCase())?.[1]
  return word === undefined ? undefined : NUMBERS.get(word) || Number(word) || undefined
}
