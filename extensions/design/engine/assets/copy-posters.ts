import { constants, copyFileSync, mkdirSync, rmSync } from 'node:fs'
import { join, parse } from 'node:path'
import { ownFile } from '../folder/own-file.ts'
import { namesIn, type POSTERS } from './asset-files.ts'

/** Where a brand kit has them. */
export const KIT_POSTERS = 'posters'

type PostersIn = typeof POSTERS | typeof KIT_POSTERS

/** Takes along the stills of these files, from where one folder has them to where another has them. */
export function copyPosters(
  [from, there]: [string, PostersIn],
  [to, here]: [string, PostersIn],
  files: readonly string[],
) {
  const stems = new Set(files.map((file) => parse(file).name))
  for (const name of namesIn(join(from, there))) {
    // A kit may come from anybody, and link to what is only this person’s.
    const still = stems.has(parse(name).name) && ownFile(from, `${there}/${name}`)
    if (!still) continue
    mkdirSync(join(to, here), { recursive: true })
    // One of a live model is a link, through which nothing is written.
    rmSync(join(to, here, name), { force: true })
    copyFileSync(still, join(to, here, name), constants.COPYFILE_FICLONE)
  }
}
