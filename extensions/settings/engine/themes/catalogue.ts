import { notHereYet } from '../not-here-yet.ts'
import type { CatalogueTheme } from '../types.ts'

/** The Tessary’s own first, then the editors’; read once for each engine. */
export async function catalogue(): Promise<CatalogueTheme[]> {
  return notHereYet('catalogue')
}
