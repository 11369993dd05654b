import { type Comparison, type GraphValue, type Guard, INPUT } from '#packages/workflow'

const SIGNS: Record<Comparison, string> = {
  '===': ' ',
  '!==': ' ≠ ',
  '>': ' > ',
  '>=': ' >= ',
  '<': ' < ',
  '<=': ' <= ',
}

/** What holds in the else. */
const OPPOSITES: Record<Comparison, Comparison> = {
  '===': '!==',
  '!==': '===',
  '>': '<=',
  '>=': '<',
  '<': '>=',
  '<=': '>',
}

/** "rows > 5?" */
export function conditionWord({ condition, holds }: Guard): string {
  if (condition.kind !== 'compare') return 'if?'
  const { left, operator, right } = condition
  const sign = SIGNS[holds ? operator : OPPOSITES[operator]]
  return `${leftWord(left)}${sign}${right.kind === 'literal' ? right.value : '…'}?`
}

function leftWord(value: GraphValue): string {
  if (value.kind !== 'result') return 'it'
  return value.path.at(-1) ?? (value.node === INPUT ? 'item' : value.node)
}
