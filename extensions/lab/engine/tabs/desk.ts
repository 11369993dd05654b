import { join } from 'node:path'
import { copyToFork } from '../data/copy-to-fork.ts'
import { filesToCopy } from '../data/files-to-copy.ts'
import { threadDir } from '../places/sessions.ts'

/** Where a coding helper beside a tab works: the chat’s own files, which it could rewrite, lie outside. */
export function deskOf(key: string): string {
  return join(threadDir(key), 'desk')
}

/** Copies what it wrote there into the place of the experiment that the chat becomes. */
export async function copyDesk(key: string, place: string) {
  const desk = deskOf(key)
  const { files } = await filesToCopy(desk)
  for (const path of files) {
    if (path !== 'question.md') await copyToFork(place, desk, path)
  }
}
