import type { KeptMessage } from '../../types/chats.ts'

/** By when they were written; a reply stands after what it quotes, whatever the clocks said. */
export function inOrder(_messages: readonly KeptMessage[]): KeptMessage[] {
  throw new Error('not here yet')
}
