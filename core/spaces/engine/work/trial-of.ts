import { count, present } from '#packages/contracts'
import type { ShownOutput } from '#packages/programs'
import type { RunView } from '../types.ts'

const MOST_TEXT = 1_200

/** What a try gave back and would have done. */
export function trialOf({ state, result, held = [], failed, cost }: RunView) {
  const text = result ? words(result).slice(0, MOST_TEXT) : ''
  return present({
    state: state === 'unfinished' ? 'stopped' : state,
    text: text || undefined,
    kept: held.flatMap(({ kind, title = '' }) => (kind === 'keep' ? [title] : [])),
    told: held.flatMap(({ kind, line = '' }) => (kind === 'notify' ? [line] : [])),
    line: failed && [failed.line, failed.fix].filter(Boolean).join(' '),
    cost,
  })
}

function words({ text, table, fields, files, pictures }: ShownOutput): string {
  if (text) return text
  if (table) return `A table of ${count(table.rows.length + table.more, 'row')}`
  if (fields) return fields.map(({ name, value }) => `${name}: ${value}`).join(' · ')
  if (files) return files.map(({ title }) => title).join(', ')
  return pictures ? count(pictures.length, 'picture') : ''
}
