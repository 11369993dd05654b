import { notBuilt } from '../../not-built.ts'
import type { BlockWords, PromptBlock } from '../../types/blocks.ts'

/** A block as agents and other rooms read it. */
export function wordsOf(block: PromptBlock): BlockWords {
  return notBuilt('a block in words', block)
}
