import { lstatSync, readlinkSync } from 'node:fs'
import { mkdir, symlink } from 'node:fs/promises'
import { dirname, join, relative, resolve } from 'node:path'
import { within } from '#packages/os'
import { fileInPlace } from '../places/file-in-place.ts'
import { reallyInside } from '../places/paths.ts'
import { lab } from '../state/lab.ts'

/** Copies a place’s file into another place; gives its bytes, undefined when it can’t be read any more. */
export async function copyToFork(
  place: string,
  pile: string,
  path: string,
): Promise<number | undefined> {
  const to = join(place, path)
  await mkdir(dirname(to), { recursive: true })
  const isLink = lstatSync(join(pile, path), { throwIfNoEntry: false })?.isSymbolicLink()
  if (isLink) return copyLink(place, pile, path)
  return fileInPlace(pile, path, async (file) => {
    await file.copyTo(to)
    return file.size
  })
}

/** A link within the place leads to the same file of the new one. */
async function copyLink(place: string, pile: string, path: string): Promise<number | undefined> {
  const [from, to] = [join(pile, path), join(place, path)]
  if (!reallyInside(lab().root, from)) return undefined
  const target = resolve(dirname(from), readlinkSync(from))
  const fresh = within(target, pile) ? join(place, relative(pile, target)) : target
  await symlink(relative(dirname(to), fresh) || '.', to)
  return 0
}
