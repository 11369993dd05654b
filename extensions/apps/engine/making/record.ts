import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, parseJson, present } from '#packages/contracts'
import { writeAtomic } from '#packages/store'
import { MAKING } from '../texts.ts'
import type { MakingRecord, Milestone, TurnNote } from '../types/making.ts'
import type { Seen } from '../types/seen.ts'

/** What is kept of an extension’s making, from its folder; empty when it can’t be read. */
export function recordIn(folder: string): MakingRecord {
  const content = parseJson(textOf(folder))
  if (!isRecord(content)) return { milestones: [], turns: [] }
  const { milestones, turns, by, opening, seen } = content
  return present({
    milestones: recordsIn(milestones) as unknown as Milestone[],
    turns: recordsIn(turns) as unknown as TurnNote[],
    by: isRecord(by) ? by : undefined,
    opening: isOpening(opening) ? opening : undefined,
    seen: isSeen(seen) ? seen : undefined,
  })
}

/** Reads the record anew, changes it and writes it whole: nothing comes in between. */
export function changeRecord(folder: string, change: (record: MakingRecord) => void): MakingRecord {
  const record = recordIn(folder)
  change(record)
  // The next start would take a folder that the person threw away for an extension.
  if (existsSync(folder)) writeAtomic(fileIn(folder), `${JSON.stringify(record, null, 1)}\n`)
  return record
}

const fileIn = (folder: string) => join(folder, MAKING, 'making.json')

function textOf(folder: string) {
  try {
    return readFileSync(fileIn(folder), 'utf8')
  } catch {
    return ''
  }
}

function recordsIn(value: unknown) {
  return Array.isArray(value) ? value.filter(isRecord) : []
}

function isOpening(value: unknown): value is NonNullable<MakingRecord['opening']> {
  if (!isRecord(value)) return false
  const { n, words, at } = value
  return typeof n === 'number' && typeof words === 'string' && typeof at === 'number'
}

function isSeen(value: unknown): value is Seen {
  if (!isRecord(value)) return false
  const { files, fns, pages, routes, reach } = value
  return [files, fns, pages].every(isRecord) && Array.isArray(routes) && Array.isArray(reach)
}
