import type { CompileContext, Node } from './context.ts'
import { report } from './report.ts'

/** Characters of JSON, or so. */
const ROOM = 4_000_000

/**
 * Counts what a name or a step puts into the graph, and refuses it once there is too much. A
 * const’s value stands wherever its name is used, and an if’s condition at each step inside it: so
 * thirty lines such as `const b = [a, a]` would fill the memory.
 */
export function hasRoom(context: CompileContext, node: Node, data: object): boolean {
  const before = context.size
  if (before > ROOM) return false
  context.size += sizeOf(data, ROOM - before)
  if (context.size <= ROOM) return true
  const fix = 'use long values and conditions in fewer places'
  report(context, node, `The program grows too large here: ${fix}`)
  return false
}

/** Its length as JSON, roughly; the count ends beyond `most`. */
function sizeOf(data: object, most: number): number {
  let size = 0
  const stack = [data]
  for (let next = stack.pop(); next && size <= most; next = stack.pop()) {
    for (const [key, value] of Object.entries(next)) {
      size += key.length
      if (typeof value === 'string') size += value.length
      else if (typeof value === 'object' && value !== null) stack.push(value)
    }
  }
  return size
}
