import { notHereYet } from '../../not-here-yet.ts'
import type { Node, WalkPosition } from '../context.ts'

/** A plain string, or a const above that holds one; it never reports. */
export function fixedString(
  _node: Node | null | undefined,
  _where: WalkPosition,
): string | undefined {
  return notHereYet('fixedString')
}
