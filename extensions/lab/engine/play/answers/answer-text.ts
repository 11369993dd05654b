import type { BlockAnswer } from '../../types/answers.ts'

/** An answer as lines of plain text. */
export function answerText(answer: BlockAnswer): string[] {
  if (answer.kind !== 'rows') return answer.text ? answer.text.split('\n') : []
  const { cols, rows, more = 0 } = answer
  if (!cols.length && !rows.length) return ['No rows']
  return [
    cols.map(({ name }) => name).join('\t'),
    // A null is joined as an empty text.
    ...rows.map((row) => row.join('\t')),
    ...(more > 0 ? [`and ${more} more`] : []),
  ]
}
