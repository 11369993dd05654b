import { dirname } from 'node:path'
import { insideOf } from '#packages/agent'
import type { Files } from '#packages/store'
import { isWorkingFile, PROGRAM, workingFiles } from '#packages/workflow'
import type { FileEdits, ProgramRevision } from '../types.ts'

/** Writes or takes out working files. Throws for any other path, before anything is written. */
export function writeWorking(folder: Files, edits: FileEdits): void {
  writeExactly(folder, checkedEdits(folder, edits))
}

/** The edits as they are written: by their plain paths, each text with a final line break. */
export function checkedEdits(folder: Files, edits: FileEdits): FileEdits {
  return Object.fromEntries(
    Object.entries(edits).map(([path, text]) => [
      workingPath(folder, path),
      text === null || text === '' || text.endsWith('\n') ? text : `${text}\n`,
    ]),
  )
}

/**
 * Makes the working files those of a revision, to the letter: else they would not be what was
 * approved.
 */
export function putBackFiles(folder: Files, { program, scripts }: ProgramRevision): void {
  for (const path of Object.keys(scripts)) workingPath(folder, path)
  const others = Object.keys(workingFiles(folder)).filter((path) => !Object.hasOwn(scripts, path))
  const gone = Object.fromEntries(others.map((path) => [path, null]))
  writeExactly(folder, { ...gone, ...scripts, [PROGRAM]: program })
}

function workingPath(folder: Files, written: string): string {
  const path = written.replace(/^\.\//, '')
  // A link in the place of “scripts” would lead the text into another folder of the person’s.
  if (isWorkingFile(path) && insideOf([folder.root], dirname(folder.path(path)))) return path
  throw new Error(`${path} is not one of its working files: only program.js and scripts/`)
}

function writeExactly(folder: Files, edits: FileEdits): void {
  for (const [path, text] of Object.entries(edits)) {
    if (text === null) folder.remove(path)
    else folder.writeBytes(path, text)
  }
}
