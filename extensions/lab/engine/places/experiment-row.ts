import { statSync } from 'node:fs'
import { join } from 'node:path'
import { present } from '#packages/contracts'
import { Clock } from '#packages/store'
import type { DataName, ExperimentRow, RunRow } from '../types/places.ts'
import { originsIn } from './origins.ts'
import { pileOf, readPlace } from './place-records.ts'
import { readQuestion } from './question.ts'
import { readRecord, recordsOf, runRow } from './records.ts'

/** Where brought data came from, in words. */
export const FROM_WORDS: Record<string, string> = {
  inbox: 'Inbox',
  library: 'the Library',
  downloads: 'Downloads',
  space: 'a space',
  code: 'Code',
  design: 'Design',
  chat: 'Chat',
  call: 'a function',
  experiment: 'an experiment',
}

/** An experiment as lists show it; undefined when it has no question. Its runs may be known already. */
export function experimentRow(
  root: string,
  id: string,
  runs: RunRow[] = recordsOf(pileOf(root, id)).map(runRow),
): ExperimentRow | undefined {
  const pile = pileOf(root, id)
  const question = readQuestion(pile)
  if (!question) return undefined
  const { title, text, data, forkedFrom } = question
  const begun = madeAt(root, id, pile)
  const sum = (field: 'secs' | 'dollars' | 'bytes') =>
    runs.reduce((total, run) => total + run[field], 0)
  return present({
    id,
    title,
    question: text,
    data: data.length > 0 ? data : broughtIn(pile, runs),
    forkedFrom,
    made: begun,
    last: Math.round(runs.reduce((last, run) => Math.max(last, run.ended ?? run.started), begun)),
    runs: runs.length,
    running: runs.filter(({ state }) => state === 'running').length,
    minutes: sum('secs') / 60,
    dollars: sum('dollars'),
    bytes: sum('bytes'),
  })
}

function madeAt(root: string, id: string, pile: string): number {
  const question = statSync(join(pile, 'question.md'), { throwIfNoEntry: false })
  return Math.round(readPlace(root, id)?.made ?? question?.mtimeMs ?? Clock.now())
}

/** The data that runs brought in, the latest first, each once. */
export function broughtIn(pile: string, runs: RunRow[]): DataName[] {
  const names = new Map<string, DataName>()
  const done = runs.filter(({ kind, state }) => kind === 'data' && state === 'done')
  if (done.length === 0) return []
  const whatCame = new Map(originsIn(pile).map(({ run, what }) => [run, what]))
  for (const { n } of done.toSorted((one, other) => other.n - one.n)) {
    const { brought } = readRecord(pile, n) ?? {}
    if (!brought?.file) continue
    const { file, rows, from } = brought
    const origin = FROM_WORDS[from] ?? from
    const name = whatCame.get(n) || (rows ? `${rows.toLocaleString('en-US')} rows` : file)
    names.set(`${name}\n${origin}`, origin ? { name, origin } : { name })
  }
  return [...names.values()]
}
