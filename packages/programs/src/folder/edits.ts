import { dirname } from 'node:path'
import { insideOf } from '#packages/agent'
import type { Files } from '#packages/store'
import { isWorkingFile, PROGRAM, type WorkingFiles, workingFiles } from '#packages/workflow'
import type { FileEdits, ProgramRevision } from '../types.ts'

/**
 * Writes or takes out working files. Throws for any other path, before anything is written.
 */
export function writeWorking(folder: Files, edits: FileEdits): void {
  for (const [path, text] of Object.entries(checkedEdits(folder, edits))) {
    if (text === null) folder.remove(path)
    else folder.writeBytes(path, text)
  }
}

/** Makes the working files those of a revision. */
export function putBackFiles(folder: Files, { program, scripts }: ProgramRevision): void {
  const others = Object.keys(workingFiles(folder)).filter((path) => !Object.hasOwn(scripts, path))
  const gone = Object.fromEntries(others.map((path) => [path, null]))
  writeWorking(folder, { ...gone, ...scripts, [PROGRAM]: program })
}

/** The edits as they are written: by their plain paths, each text with its final line break. */
export function checkedEdits(folder: Files, edits: FileEdits): FileEdits {
  return Object.fromEntries(
    Object.entries(edits).map(([written, text]) => {
      const path = written.replace(/^\.\//, '')
      // A link in the place of “scripts” would lead the text into another folder of the person’s.
      if (!isWorkingFile(path) || !insideOf([folder.root], dirname(folder.path(path)))) {
        throw new Error(`${path} is not one of its working files: only program.js and scripts/`)
      }
      return [path, text === null || text === '' || text.endsWith('\n') ? text : `${text}\n`]
    }),
  )
}

/** The working files as these edits, checked already, will leave them. */
export function afterEdits(files: WorkingFiles, edits: FileEdits): WorkingFiles {
  const taken = Object.keys(edits).filter((path) => edits[path] === null)
  const left = Object.entries(files).filter(
    ([file]) => !taken.some((path) => file === path || file.startsWith(`${path}/`)),
  )
  const written = Object.entries(edits).filter(([, text]) => text !== null)
  return Object.fromEntries([...left, ...written]) as WorkingFiles
}
