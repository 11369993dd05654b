import { notBuilt } from '../../not-built.ts'
import type { BringOrigin } from '../../types/bring.ts'

/** Where a file of the place was brought from. */
export function originOf(pile: string, path: string): BringOrigin | undefined {
  return notBuilt('where a file came from', pile, path)
}
