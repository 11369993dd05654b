import { badInput, present } from '#packages/contracts'
import { runEnv } from '../bench/environments.ts'
import { pileFor } from '../places/workspace.ts'
import type { RunOptions, RunRecord, SnippetOutcome } from '../types/runs.ts'
import { NOT_STARTED, runPython } from './run-python.ts'
import { lastLines } from './words.ts'

/** Runs a piece of Python on the bench to its end. */
export async function runCode(
  experiment: string,
  code: string,
  { by = { who: 'you' }, onLine }: RunOptions = {},
): Promise<SnippetOutcome> {
  if (!code.trim()) throw badInput('There is no code in that snippet.')
  const env = await runEnv(pileFor(experiment))
  const spec = present({ experiment, kind: 'snippet' as const, ran: code, by, onLine })
  const record = await runPython(spec, env, ['-c', code]).done
  const { value = null, out } = record
  return { record, ok: record.state === 'done', value, error: errorOf(record), cards: [], out }
}

function errorOf({ state, error, out }: RunRecord): string | null {
  if (state === 'done') return null
  if (state === 'stopped') return 'Stopped'
  return error === NOT_STARTED ? error : lastLines(out) || 'It failed'
}
