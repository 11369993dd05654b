import { readdir, stat } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { design } from '../store/design.ts'

export const PICTURE = /\.(?:png|jpe?g|webp|gif|avif)$/i

const MOST_FOUND = 400
const MOST_SHOWN = 60
const DEEPEST = 4
const MOST_BYTES = 40_000_000

interface YourPicture {
  file: string
  name: string
  where: string
  at: number
}

/** The person’s work folder, which the designs’ is in. */
export const workRoot = () => resolve(design().h.files.work('Design').root, '..')

/** The newest pictures of the person’s work, the designs’ own left out. */
export async function yourPictures(): Promise<YourPicture[]> {
  const pictures: YourPicture[] = []

  async function walk(folder: string, places: string[]) {
    if (places.length > DEEPEST || pictures.length > MOST_FOUND) return
    // What can’t be read has nothing to offer.
    const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
    for (const entry of entries) {
      const { name } = entry
      if (name.startsWith('.') || (places.length === 0 && name === 'Design')) continue
      // Most files are neither, and a work folder may hold very many.
      if (entry.isFile() && !PICTURE.test(name)) continue
      const file = join(folder, name)
      const its = await stat(file).catch(() => undefined)
      if (its?.isDirectory()) await walk(file, [...places, name])
      else if (its?.isFile() && PICTURE.test(name) && its.size < MOST_BYTES) {
        const where = places.join(' › ') || 'Your work'
        pictures.push({ file, name: name.replace(/_it-\w+(?=\.\w+$)/, ''), where, at: its.mtimeMs })
      }
    }
  }

  await walk(workRoot(), [])
  return pictures.sort((a, b) => b.at - a.at).slice(0, MOST_SHOWN)
}
