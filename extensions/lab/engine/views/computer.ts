import { notBuilt } from '../not-built.ts'
import type { ComputerLine, WholeShelves } from '../types/views.ts'

/** This computer in one line, and its parts. */
export async function macLine(): Promise<ComputerLine> {
  return notBuilt('this computer in a line')
}

export function shelvesWhole(): WholeShelves {
  return notBuilt('all that lies on the shelves')
}
