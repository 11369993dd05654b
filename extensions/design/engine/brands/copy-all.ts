import { constants, copyFileSync, mkdirSync, renameSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { Ids } from '#packages/store'
import { namesIn } from '../assets/asset-files.ts'
import { ownFile } from '../folder/own-file.ts'
import { contentMark } from '../folder/sources.ts'

/**
 * Copies the files of one subfolder, all or those named, into the same subfolder of `to`; answers
 * their paths. A kit may come from anybody, so what a link brings in from elsewhere stays there.
 */
export function copyAll(
  from: string,
  to: string,
  subfolder: string,
  names?: readonly string[],
): string[] {
  const files = namesIn(join(from, subfolder)).filter(
    (name) => (!names || names.includes(name)) && ownFile(from, `${subfolder}/${name}`),
  )
  return files.map((name) => {
    const path = `${subfolder}/${name}`
    copyOver(join(from, path), join(to, path))
    return path
  })
}

/**
 * Puts a copy in the place of what is there, unless that is the same. A link there is replaced, not
 * followed: a live 3D model leads to the 3D app’s own file.
 */
export function copyOver(from: string, to: string) {
  const mark = contentMark(from)
  // Of a large file the mark is only its size.
  if (typeof mark === 'string' && mark && mark === contentMark(to)) return
  mkdirSync(dirname(to), { recursive: true })
  const draft = join(dirname(to), `.${Ids.hex(4)}.tmp`)
  copyFileSync(from, draft, constants.COPYFILE_FICLONE)
  renameSync(draft, to)
}
