import { notBuilt } from '../../not-built.ts'
import type { PackageAnswer, PackageChange } from '../../types/play-settings.ts'

/** Adds or removes a package of Python or Node, on the card "env:<tool>". */
export async function changePackage(
  tool: string,
  verb: PackageChange['verb'],
  name: string,
): Promise<PackageAnswer> {
  return notBuilt('a change of packages', tool, verb, name)
}
