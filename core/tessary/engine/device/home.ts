import { readFile, stat } from 'node:fs/promises'
import { extname, resolve } from 'node:path'
import { isRecord, LINK_BYTES } from '#packages/contracts'
import { baseHome, homesFile } from '#packages/store'
import { textOrNone } from '../text-or-none.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { HomeNamed } from '../types/world.ts'

const PICTURES: Record<string, string | undefined> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.heic': 'image/heic',
}

/** What the person calls this home. The list of homes is the desktop shell’s: it is only read. */
export async function homeNamed(n: FeatureState): Promise<HomeNamed> {
  if (n.sw.home) return n.sw.home(n.e)
  const folder = resolve(n.e.store.paths.home)
  const home = (await homesListed(n)).find(
    (entry) => typeof entry.folder === 'string' && resolve(entry.folder) === folder,
  )
  return { name: textOrNone(home?.name), picture: textOrNone(home?.picture) }
}

async function homesListed(n: FeatureState): Promise<Record<string, unknown>[]> {
  try {
    const { homes } = JSON.parse(await readFile(homesFile(baseHome(n.sw.env)), 'utf8'))
    return Array.isArray(homes) ? homes.filter(isRecord) : []
  } catch {
    return []
  }
}

/** The picture as a data URL; undefined for one that can’t be read, or is too much for the link. */
export async function pictureLink(path: string | undefined): Promise<string | undefined> {
  const type = path && PICTURES[extname(path).toLowerCase()]
  if (!path || !type) return undefined
  try {
    const file = await stat(path)
    if (!file.isFile() || file.size > LINK_BYTES) return undefined
    return `data:${type};base64,${await readFile(path, 'base64')}`
  } catch {
    return undefined
  }
}
