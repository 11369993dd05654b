import { notBuilt } from '../state/not-built.ts'
import type { ToolCard } from '../types/shelf.ts'

/** What an agent is told of the shelves and the other experiments, in at most so many letters. */
export function shelfLines(experiment: string, room = Number.POSITIVE_INFINITY): string[] {
  return notBuilt('shelfLines', experiment, room)
}

/** The tools that runs put on the shelf, the latest first. */
export function shelfTools(): ToolCard[] {
  return notBuilt('shelfTools')
}
