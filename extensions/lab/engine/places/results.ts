import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import type { ResultCard } from '../types/places.ts'
import { foldersIn } from './place-records.ts'
import { recordOf } from './records.ts'

/** The cards that an experiment showed, by their numbers. What can’t be read is left out. */
export function resultsOf(pile: string): ResultCard[] {
  const results = join(recordOf(pile), 'results')
  return foldersIn(results)
    .filter((name) => /^\d+$/.test(name))
    .flatMap((name) => resultIn(join(results, name), Number(name)) ?? [])
    .sort((one, other) => one.n - other.n)
}

export function resultOf(pile: string, n: number): ResultCard | undefined {
  return resultIn(join(recordOf(pile), 'results', String(n)), n)
}

function resultIn(folder: string, n: number): ResultCard | undefined {
  const name = existsSync(join(folder, 'result.json')) ? 'result.json' : 'shown.json'
  const card = diskFiles(folder).readJson(name)
  if (!isRecord(card) || typeof card.kind !== 'string') return undefined
  const { kind, title } = card
  const file = statSync(join(folder, name), { throwIfNoEntry: false })
  return {
    n,
    kind,
    title: typeof title === 'string' ? title : '',
    at: Math.round(file?.mtimeMs ?? 0),
  }
}
