import { notBuilt } from '../not-built.ts'
import type { Shell } from '../shell.ts'

/**
 * Keeps how far a newer version is, answers "tessary:update-…", and puts a ready one in place when
 * the app quits.
 */
export function answerUpdates(shell: Shell): void {
  notBuilt('answerUpdates', shell)
}
