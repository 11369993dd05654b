import { notBuilt } from '../not-built.ts'
import type { Shell } from '../shell.ts'

/** Sets the menu, and answers what pages ask but for homes, links and updates. */
export function answerWindows(shell: Shell): void {
  notBuilt('answerWindows', shell)
}
