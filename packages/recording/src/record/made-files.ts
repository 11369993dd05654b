import { statSync } from 'node:fs'
import { fileIn } from '../mask/file-in.ts'
import { keepFile } from '../normal/keep-file.ts'
import { scrubText } from '../normal/scrub.ts'
import type { Recording } from './exchanges.ts'

/** Keeps the files that a program or a run made: path to digest. Undefined when none is there. */
export function keepMade(
  paths: string[],
  { dir, options }: Recording,
): Record<string, string> | undefined {
  const here = paths.filter((path) => statSync(path, { throwIfNoEntry: false })?.isFile())
  if (here.length === 0) return undefined
  return Object.fromEntries(
    here.map((path) => {
      if (options.mask) fileIn(path, options.mask)
      return [scrubText(path, options), keepFile(dir, path, options)]
    }),
  )
}
