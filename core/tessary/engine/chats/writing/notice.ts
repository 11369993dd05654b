import type { FeatureState } from '../../types/feature-state.ts'

/** As a person or an automation wrote it. */
export interface NoticeGiven {
  title?: unknown
  text?: unknown
  press?: unknown
}

/** Sends a notice from an automated system to a friend or a group; gives its id. */
export async function notice(
  _n: FeatureState,
  _chat: string,
  _given: NoticeGiven,
): Promise<string> {
  throw new Error('not here yet')
}
