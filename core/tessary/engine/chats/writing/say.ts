import type { GoingFile } from '../../phones/going.ts'
import type { FeatureState } from '../../types/feature-state.ts'

export interface SayOptions {
  going?: readonly GoingFile[]
  /** The id of a message of this chat to quote. */
  reply?: string
}

/** Writes a message in a chat of the person’s; gives its id. */
export async function say(
  _n: FeatureState,
  _chat: string,
  _words: unknown,
  _options: SayOptions = {},
): Promise<string> {
  throw new Error('not here yet')
}
