import { existsSync, realpathSync } from 'node:fs'
import { join, relative, sep } from 'node:path'
import { badInput, missing } from '#packages/contracts'
import { inPile, outerFolder, reallyInside } from '../../places/paths.ts'

/**
 * A path of the place that somebody named, where a link leads when it is one. `what` says in the refusal
 * what it should be: "a table".
 */
export function namedPath(pile: string, path: string, what: string): string {
  const rel = ownPath(pile, path)
  const whole = join(pile, rel ?? '')
  if (rel && !existsSync(whole)) throw missing(`There is no ${path} in this experiment.`)
  // A run may leave a link to any file of the person’s, or to the whole place.
  const isInside = [pile, outerFolder(pile)].every((folder) => reallyInside(folder, whole))
  const real = rel && isInside && relative(realpathSync(pile), realpathSync(whole))
  const own = real && ownPath(pile, real)
  if (!own) throw notOwn(path, what)
  return own.replaceAll(sep, '/')
}

export function notOwn(path: string, what: string) {
  return badInput(`“${path}” isn’t ${what} of this experiment.`)
}

/** Undefined for what runs left on record, too. */
function ownPath(pile: string, path: string): string | undefined {
  const rel = inPile(pile, path)
  return rel === undefined || /^runs(?:\/|$)/.test(rel) ? undefined : rel
}
