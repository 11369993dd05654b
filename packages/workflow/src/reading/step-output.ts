import { isRecord, present } from '#packages/contracts'
import type { NodeRun } from '../run/types.ts'
import type { KeptThing, RunOutput } from '../types.ts'
import { outputOf } from './output-of.ts'

/** What a step that ended well gave, as screens show it. */
export function stepOutput({ kind, data, output, made, more }: NodeRun): RunOutput {
  if (kind !== 'keep' && kind !== 'notify' && kind !== 'foryou') {
    return outputOf(data, output, made, more)
  }
  const { title, open } = isRecord(data) ? data : {}
  const isKept = kind === 'keep' && typeof title === 'string' && title !== ''
  return present({
    shape: 'text',
    text: output ?? '',
    files: isKept ? [present({ title, open: textIn(open) })] : undefined,
  })
}

/** What the keep steps put in their space. */
export function keptIn(records: readonly NodeRun[]): KeptThing[] {
  return dataOfDone(records, 'keep').map(({ title, source, note, open }) =>
    present({
      title: textIn(title) ?? '',
      source: textIn(source) ?? textIn(note) ?? '',
      note: textIn(note) ?? textIn(source) ?? '',
      open: textIn(open),
    }),
  )
}

/** The lines that the notify steps sent. */
export function toldIn(records: readonly NodeRun[]): string[] {
  return dataOfDone(records, 'notify').flatMap(({ line }) => textIn(line) ?? [])
}

/** The data of steps of a kind that were done, and not held back. */
function dataOfDone(records: readonly NodeRun[], kind: NodeRun['kind']): Record<string, unknown>[] {
  return records
    .filter((run) => run.kind === kind && run.ended === 'done' && run.held === undefined)
    .map(({ data }) => data)
    .filter(isRecord)
}

function textIn(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined
}
