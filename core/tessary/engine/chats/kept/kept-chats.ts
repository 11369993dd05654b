import type { KeptMessage } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/** The keys of all chats that hold messages: "self", a handle or a group’s id. */
export function chatKeys(_n: FeatureState): string[] {
  throw new Error('not here yet')
}

/** The messages kept of a chat, in its order; empty without any. Throws when they can’t be read. */
export function messagesOf(_n: FeatureState, _chat: string): readonly KeptMessage[] {
  throw new Error('not here yet')
}

/** Whether copies wait here for that device. */
export function waitsFor(_n: FeatureState, _device: string): boolean {
  throw new Error('not here yet')
}
