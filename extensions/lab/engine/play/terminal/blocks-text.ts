import { notBuilt } from '../../not-built.ts'
import type { PromptBlock } from '../../types/blocks.ts'

/** The text file that a card’s lines are kept as. */
export function blocksText(list: readonly PromptBlock[], prompt: string): string {
  return notBuilt('blocks as a text', list, prompt)
}
