import { lstatSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { badInput, TessaryError } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { reallyInside, refuseLink } from './paths.ts'

/**
 * Writes a file of a place whole; the path is the place’s. A link that a run left there goes, and what
 * it leads to stays as it is.
 */
export function writeInPlace(pile: string, path: string, content: string | Uint8Array) {
  const whole = join(pile, path)
  refuseWayOut(pile, path)
  if (lstatSync(whole, { throwIfNoEntry: false })?.isDirectory()) {
    const line = `“${path}” is a folder of this experiment, so nothing was written over it.`
    throw new TessaryError(line, { status: 409 })
  }
  diskFiles(dirname(whole)).writeBytes(basename(whole), content)
}

/** Throws when a run left a link in the way to a file, which leads to a folder of the person’s. */
export function refuseWayOut(pile: string, path: string) {
  refuseLink(pile)
  const folder = dirname(path)
  if (reallyInside(pile, join(pile, folder))) return
  throw badInput(`“${folder}” of this experiment leads out of its folder.`, {
    fix: 'Remove the link there, then try again.',
  })
}
