import { notBuilt } from '../not-built.ts'
import type { Shell } from '../shell.ts'

/** Starts an engine for the open home, and again whenever it stops; answers its first address. */
export async function startEngine(shell: Shell): Promise<string> {
  return notBuilt('startEngine', shell)
}
