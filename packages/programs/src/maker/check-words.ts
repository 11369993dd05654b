import { usd } from '#packages/contracts'
import { cut } from '../cut.ts'
import type { HeldAct, RunView, ShownOutput } from '../types.ts'

const MOST_WORDS = 6_000
const MOST_RESULT = 2_000
const MOST_STEP = 400
const MOST_ROWS = 5

/** A try as the agent that made it reads it: how it went, what was held back, and each step. */
export function checkWords(run: RunView): string {
  const { held = [], nodes = [], result } = run
  const lines = [
    headOf(run),
    ...held.map(heldWords),
    ...(result ? [`Its result:\n${cut(outputWords(result), MOST_RESULT)}`] : []),
    ...(!result && run.state === 'done' ? ['It gave nothing back.'] : []),
    'Its steps:',
    ...nodes.map(stepWords),
  ]
  return cut(lines.join('\n'), MOST_WORDS)
}

function headOf({ state, ms, cost, failed }: RunView): string {
  if (state === 'done') return `It worked (${(ms / 1000).toFixed(1)} s, ${usd(cost)}).`
  if (!failed) return `It ended: ${state}.`
  const ended = state === 'stopped' ? 'It was stopped' : 'It failed'
  return `${ended}${failed.node ? ` at the step ${failed.node}` : ''}: ${failed.line}`
}

function heldWords({ kind, would, title, line, function: fn }: HeldAct): string {
  if (would && (kind === 'read' || kind === 'model' || would.includes(', after '))) {
    return `Held back: it ${would}.`
  }
  const what = title ? ` “${title}”` : line ? ` “${line}”` : fn ? ` ${fn}` : ''
  return `Held back: ${kind}${what}.`
}

function stepWords(node: NonNullable<RunView['nodes']>[number]): string {
  const { id, kind, function: fn, state, reason, output } = node
  const gave = output ? cut(outputWords(output).replace(/\s+/g, ' '), MOST_STEP) : ''
  const ended = `- ${id} (${fn ?? kind}): ${state}${reason ? `, ${reason}` : ''}`
  return gave ? `${ended}. It gave: ${gave}` : ended
}

function outputWords({ text, table, fields, files, pictures }: ShownOutput): string {
  const rows = table?.rows.slice(0, MOST_ROWS).map((cells) => cells.join(' | '))
  return [
    ...(text ? [text] : []),
    ...(table && rows ? [`a table: ${table.columns.join(', ')}; ${rows.join('; ')}`] : []),
    ...(fields ? [fields.map(({ name, value }) => `${name}: ${value}`).join('; ')] : []),
    ...(files ? [files.map(({ title }) => title).join(', ')] : []),
    ...(pictures ? [`${pictures.length} pictures`] : []),
  ].join('\n')
}
