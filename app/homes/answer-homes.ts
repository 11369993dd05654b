import { notBuilt } from '../not-built.ts'
import type { Shell } from '../shell.ts'

/** Answers what the window asks of homes: the channels "tessary:homes", "tessary:home-…". */
export function answerHomes(shell: Shell): void {
  notBuilt('answerHomes', shell)
}
