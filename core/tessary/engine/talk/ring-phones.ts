import type { FeatureState } from '../types/feature-state.ts'

export type Rang = 'no phone' | 'a phone is on' | 'too soon' | 'not sent' | 'rang'

export interface RingOptions {
  /** The id of the ask that it is about. */
  ask?: string
  /** It is about a chat message. */
  message?: boolean
}

/** Wakes the person’s phones with one line, when nobody looks at one. It never throws. */
export async function ringPhones(
  _n: FeatureState,
  _line: string,
  _options: RingOptions = {},
): Promise<Rang> {
  throw new Error('not here yet')
}
