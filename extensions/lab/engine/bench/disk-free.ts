import { type StatsFs, statfsSync } from 'node:fs'
import { statfs } from 'node:fs/promises'

/** The free bytes of the disk that holds the folder. */
export async function diskFree(folder: string): Promise<number> {
  return freeIn(await statfs(folder))
}

/** The same for a line that is shown at once. */
export function diskFreeNow(folder: string): number {
  return freeIn(statfsSync(folder))
}

function freeIn({ bavail, bsize }: StatsFs) {
  return bavail * bsize
}
