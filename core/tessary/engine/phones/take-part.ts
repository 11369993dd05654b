import type { MessagePart, MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** Takes one part of a message’s file: "whole" once all files of the message are here. */
export function takePart(
  _n: FeatureState,
  _record: MessageRecord,
  _part: MessagePart,
): 'bad' | 'kept' | 'whole' {
  throw new Error('not here yet')
}

/** The key of a message’s file among the app’s own files. */
export function fileKey(message: string, index: number): string {
  return `files/${message}/${index}`
}
