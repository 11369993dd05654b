import { notBuilt } from '../not-built.ts'

/** What is wrong with a package, from what `pkgutil --check-signature` printed; undefined when nothing is. */
export function checkPkgSignature(printed: string, team: string): string | undefined {
  return notBuilt('checkPkgSignature', printed, team)
}
