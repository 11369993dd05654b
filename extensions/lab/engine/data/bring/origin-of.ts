import { basename, dirname } from 'node:path'
import { isRecord } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { originPath } from '../../places/paths.ts'
import type { BringOrigin } from '../../types/bring.ts'

/** Where a file of the place was brought from, or a folder that ends in "/". */
export function originOf(pile: string, path: string): BringOrigin | undefined {
  const file = originPath(pile, path)
  const origin = diskFiles(dirname(file)).readJson(basename(file))
  return isOrigin(origin) && namesIt(origin, path) ? origin : undefined
}

/** “in/a.csv” and “in/a.json” share an origin’s name. */
function namesIt({ files }: BringOrigin, path: string) {
  return files.some((file) => file === path || (path.endsWith('/') && file.startsWith(path)))
}

function isOrigin(json: unknown): json is BringOrigin {
  return (
    isRecord(json) &&
    isRecord(json.from) &&
    typeof json.from.says === 'string' &&
    Array.isArray(json.files) &&
    json.files.every((file) => typeof file === 'string')
  )
}
