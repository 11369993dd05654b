import { parseLabCard, present } from '#packages/contracts'
import { outPath, readRecord, runName } from '../places/records.ts'
import { runLine } from '../runs/words.ts'
import type { RunRecord } from '../types/runs.ts'
import type { ThreadArgs } from '../types/thread.ts'
import type { ThreadStep } from '../types/thread-view.ts'
import { firstOutput, type Quote } from './first-output.ts'
import { type StepReader, untilClosed } from './step-reader.ts'

/** A run of the bench, with its cards or its output. */
export function runSteps({ at, args: { n, quote } }: { at: number; args: ThreadArgs['lab.run'] }) {
  let output: (() => Quote) | undefined
  return untilClosed(({ pile }) => {
    const record = readRecord(pile, n)
    if (!record) return { steps: [], open: true }
    output ??= firstOutput(outPath(pile, n))
    const steps = quote ? [quotedRun(at, record, output())] : listedRun(at, record)
    // After a quit the next start completes a record that has no snapshot.
    return { steps, open: record.state === 'running' || !record.snapshot }
  }) satisfies StepReader
}

function quotedRun(at: number, record: RunRecord, { out, more }: Quote): ThreadStep {
  const { n, ran, file, args = [], state, secs, changed } = record
  const isRunning = state === 'running'
  return present<ThreadStep>({
    kind: 'python',
    at,
    how: 'file',
    typed: file === undefined ? ran.split('\n') : [[file, ...args].join(' ')],
    out,
    more,
    state: isRunning ? 'doing' : state === 'done' ? 'done' : 'failed',
    secs: isRunning ? undefined : secs,
    run: n,
    wrote: changed,
  })
}

function listedRun(at: number, record: RunRecord): ThreadStep[] {
  const { n, state, cards } = record
  const open = `runs/${runName(n)}`
  return [
    { kind: 'run', at, n, line: runLine(record), state, open },
    ...cards.map((card): ThreadStep => {
      const answer = parseLabCard(card)
      if (answer.ok) return { kind: 'card', at, card: answer.card, run: n }
      return { kind: 'quiet', at, text: `A card from run ${runName(n)} didn’t fit: ${answer.line}` }
    }),
  ]
}
