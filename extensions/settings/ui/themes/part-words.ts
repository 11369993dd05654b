import type { CodePart, ColourKey } from '#packages/contracts'

export const COLOUR_WORDS: Record<ColourKey, string> = {
  ground: 'Ground',
  ink: 'Words',
  on: 'On, or done',
  waiting: 'Waits for you',
  failed: 'Failed',
}

export const CODE_WORDS: Record<CodePart, string> = {
  keyword: 'Keywords',
  string: 'Texts',
  number: 'Numbers',
  function: 'Functions',
  type: 'Types',
  comment: 'Comments',
}

const TYPE_WORDS: Record<string, string> = {
  'text-font': 'Font',
  'text-size': 'Size',
  'code-font': 'Font of code',
}

/** A part by the name that the engine gives it: "text-font", "ground", "code-keyword". */
export function partWords(part: string): string {
  const inCode = CODE_WORDS[part.replace(/^code-/, '') as CodePart]
  const colour = COLOUR_WORDS[part as ColourKey] ?? TYPE_WORDS[part]
  return colour ?? (inCode ? `Code: ${inCode.toLowerCase()}` : part)
}
