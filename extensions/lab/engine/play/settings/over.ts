import { notBuilt } from '../../not-built.ts'
import type { ToolOver } from '../../types/shelf.ts'

/** What a database’s card runs over: a file, a folder or a server. Empty when nothing was chosen. */
export function overFor(tool: string): ToolOver {
  return notBuilt('what a card runs over', tool)
}

/** Chooses it, for the card’s next start. Gives what is kept; undefined when that is nothing. */
export function setOver(tool: string, over?: ToolOver): ToolOver | undefined {
  return notBuilt('what a card shall run over', tool, over)
}

/** The arguments that name it to the tool’s program. */
export function overArgs(tool: string, over: ToolOver): string[] {
  return notBuilt('the arguments of what a card runs over', tool, over)
}

/** Redis’s connection in words: "127.0.0.1:6379, db 1". */
export function redisWords(over: ToolOver): string {
  return notBuilt('Redis’s connection', over)
}
