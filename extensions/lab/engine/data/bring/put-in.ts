import { dirname, join } from 'node:path'
import { safeName } from '#packages/os'
import { diskFiles } from '#packages/store'
import { fileInPlace } from '../../places/file-in-place.ts'
import { pileFor } from '../../places/workspace.ts'
import { refuseWayOut } from '../../places/write-in-place.ts'
import { withDraft } from '../../shelf/copy-into.ts'
import { freePath } from './free-path.ts'

const MOST_LETTERS = 120

/**
 * Puts a file into an experiment’s place under the path, or the next free one. It comes there whole:
 * `write` makes it elsewhere, at the path that it is handed.
 */
export async function putIn(
  experiment: string,
  path: string,
  write: (draft: string) => Promise<unknown>,
): Promise<string> {
  return withDraft(async (draft) => {
    await write(join(draft, 'file'))
    const pile = pileFor(experiment)
    const free = freePath(pile, path)
    refuseWayOut(pile, free)
    diskFiles(draft).moveOut('file', join(pile, free))
    return free
  })
}

/** Copies a file that really lies in the folder; undefined when it doesn’t, or isn’t there. */
export async function copyIn(
  experiment: string,
  file: string,
  path: string,
  folder = dirname(file),
): Promise<string | undefined> {
  return fileInPlace(folder, file, ({ copyTo }) => putIn(experiment, path, copyTo))
}

export function fileName(words: string): string {
  return safeName(words, MOST_LETTERS)
}
