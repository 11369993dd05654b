import { badInput } from '#packages/contracts'
import { partOf, partOfMode, partsOf } from '../rules/parts.ts'
import type { MakingKind, MakingPart } from '../types/grid.ts'

/** The part that a function is asked for, by its id or by the mode; without either the usual one. */
export function partNamed(
  kind: MakingKind,
  { part, mode }: { part?: string; mode?: string },
): MakingPart {
  const usual = () => partsOf(kind).find(({ hidden }) => !hidden)
  const byMode = () => (mode === undefined ? usual() : partOfMode(kind, mode))
  const wish = part === undefined ? byMode() : partOf(part)
  if (wish?.kind !== kind) throw badInput(`${kind} has no mode called ${part ?? mode}.`)
  return wish
}
