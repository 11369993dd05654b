import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** The bytes of its files. An installer links a program’s file to a second name: it counts once. */
export async function folderSize(folder: string): Promise<number> {
  const sizes = new Map<string, bigint>()

  async function walk(folder: string) {
    for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
      const path = join(folder, entry.name)
      if (entry.isDirectory()) await walk(path)
      if (!entry.isFile()) continue
      const file = await lstat(path, { bigint: true }).catch(() => undefined)
      if (file) sizes.set(`${file.dev} ${file.ino}`, file.size)
    }
  }

  await walk(folder)
  return Number([...sizes.values()].reduce((sum, size) => sum + size, 0n))
}
