import type { Shell } from '../shell.ts'

/**
 * Keeps how far a newer version is, answers "tessary:update-…", and puts a ready one in place when
 * the app quits.
 */
export function answerUpdates(_shell: Shell): void {
  // Not built yet. The shell starts without it.
}
