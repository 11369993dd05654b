import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

const SHOTS = '.shots'
const SHOT = /^([1-9]\d*)\.png$/

/** The numbers of an extension’s pictures, rising. */
export function shotsOf(folder: string): number[] {
  let names: string[]
  try {
    names = readdirSync(join(folder, SHOTS))
  } catch {
    return []
  }
  return names
    .flatMap((name) => SHOT.exec(name)?.[1] ?? [])
    .map(Number)
    .sort((a, b) => a - b)
}

/** The picture taken last, and when. */
export function latestShot(folder: string): { n: number; at: number } | undefined {
  const n = shotsOf(folder).at(-1)
  const stats = n && statSync(shotFile(folder, n), { throwIfNoEntry: false })
  return stats ? { n, at: Math.round(stats.mtimeMs) } : undefined
}

export function shotFile(folder: string, n: number): string {
  return join(folder, SHOTS, `${n}.png`)
}
