import { perEngine } from '#packages/engine'

/** The programs that a maker agent works on now, by the records’ ids, which no two apps share. */
const turns = perEngine(() => new Set<string>())

/** Until `endTurn`, only looks by the agent or the person count changes of the program’s files. */
export function beginTurn(id: string): void {
  turns().add(id)
}

export function endTurn(id: string): void {
  turns().delete(id)
}

export function inTurn(id: string): boolean {
  return turns().has(id)
}
