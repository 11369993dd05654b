import type { FeatureState } from '../../types/feature-state.ts'

/**
 * Takes in messages of a chat from another computer of the person’s; gives how many were new here.
 * Of each it takes `rec`, `got` and `read`.
 */
export function landChat(_n: FeatureState, _chat: unknown, _messages: readonly unknown[]): number {
  throw new Error('not here yet')
}

/** The same from a backup, whose messages keep their delivery marks too. */
export function landBackup(_n: FeatureState, _chat: string, _messages: readonly unknown[]): number {
  throw new Error('not here yet')
}
