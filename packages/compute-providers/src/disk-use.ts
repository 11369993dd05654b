import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** The bytes that files and folders take on the disk; what can’t be read counts as nothing. */
export async function diskUse(places: string[]): Promise<number> {
  let bytes = 0
  const waiting = [...places]
  for (let place = waiting.pop(); place !== undefined; place = waiting.pop()) {
    const entry = await lstat(place).catch(() => undefined)
    if (!entry) continue
    // A virtual machine’s disk is mostly holes: its length says nothing.
    bytes += entry.blocks * 512
    if (!entry.isDirectory()) continue
    const folder = place
    const names = await readdir(folder).catch(() => [])
    for (const name of names) waiting.push(join(folder, name))
  }
  return bytes
}
