import { z } from 'zod'
import type { Files } from '#packages/store'
import { fileStamp, PROGRAM, type WorkingFiles } from '#packages/workflow'
import type { ProgramRevision } from '../types.ts'

const FOLDER = 'revisions'
const NAME = /^(\d{1,9})\.json$/

/** What trusting a revision or putting it back relies on: anybody may have edited the file. */
const REVISION = z.looseObject({
  number: z.number(),
  program: z.string(),
  scripts: z.record(z.string(), z.string()),
  hash: z.string(),
})

/** Undefined when the file is missing or damaged. */
export function revisionOf(folder: Files, number: number): ProgramRevision | undefined {
  return readRevision(folder, `${number}.json`)
}

/** Another one when the file may hold something else; undefined while that can’t be told. */
export function revisionStamp(folder: Files, number: number): string | undefined {
  return fileStamp(folder, placeOf(number))
}

/** By number; damaged ones are left out. */
export function revisionsOf(folder: Files): ProgramRevision[] {
  return folder
    .list(FOLDER)
    .filter(({ name, dir }) => !dir && NAME.test(name))
    .flatMap(({ name }) => readRevision(folder, name) ?? [])
    .sort((one, other) => one.number - other.number)
}

/** The number after the highest, by the files’ names: a damaged revision keeps its place. */
export function nextNumber(folder: Files): number {
  const numbers = folder.list(FOLDER).map(({ name }) => Number(NAME.exec(name)?.[1] ?? 0))
  return Math.max(0, ...numbers) + 1
}

export function writeRevision(folder: Files, revision: ProgramRevision): void {
  folder.writeJson(placeOf(revision.number), revision)
}

/** The working files as a revision has them. */
export function filesOf({ program, scripts }: ProgramRevision): WorkingFiles {
  return { ...scripts, [PROGRAM]: program }
}

function placeOf(number: number): string {
  return `${FOLDER}/${number}.json`
}

function readRevision(folder: Files, name: string): ProgramRevision | undefined {
  const read = REVISION.safeParse(folder.readJson(`${FOLDER}/${name}`))
  return read.success ? (read.data as unknown as ProgramRevision) : undefined
}
