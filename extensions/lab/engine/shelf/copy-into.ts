import { constants } from 'node:fs'
import { cp, lstat, mkdtemp, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expectedFailure, messageOf, TessaryError } from '#packages/contracts'
import { freeName } from '#packages/os'
import { diskFiles } from '#packages/store'
import { lab } from '../state/lab.ts'

const DRAFT = '.adding-'

/**
 * A copy of a file or folder in a place, under that name or the next free one. It comes there whole, when
 * `placeNow` is asked: what a quit cuts off goes at the next start. Pipes, sockets and devices are left out.
 */
export async function copyInto(
  placeNow: () => string,
  { source, name, kind }: { source: string; name: string; kind: 'file' | 'folder' },
): Promise<string> {
  try {
    return await withDraft(async (draft) => {
      await cp(source, join(draft, 'copy'), {
        recursive: kind === 'folder',
        verbatimSymlinks: true,
        mode: constants.COPYFILE_FICLONE,
        filter: canBeCopied,
      })
      const path = freeName(placeNow(), name, kind)
      diskFiles(draft).moveOut('copy', path)
      return path
    })
  } catch (error) {
    if (expectedFailure(error)) throw error
    throw new TessaryError(`“${name}” couldn’t be copied.`, { detail: messageOf(error) })
  }
}

/** Works in a folder that is gone afterwards, or at the next start: what is moved out of it is whole. */
export async function withDraft<Answer>(work: (draft: string) => Promise<Answer>): Promise<Answer> {
  const draft = await mkdtemp(join(lab().root, DRAFT))
  try {
    return await work(draft)
  } finally {
    await removeDraft(draft)
  }
}

async function canBeCopied(path: string) {
  const entry = await lstat(path)
  return entry.isFile() || entry.isDirectory() || entry.isSymbolicLink()
}

/** Removes what a quit left of copies. */
export async function removeDrafts() {
  const { root } = lab()
  const names = await readdir(root).catch(() => [])
  for (const name of names) if (name.startsWith(DRAFT)) await removeDraft(join(root, name))
}

async function removeDraft(draft: string) {
  const { log } = lab()
  await rm(draft, { recursive: true, force: true }).catch((error) =>
    log('lab: what was left of a copy wasn’t removed', error),
  )
}
