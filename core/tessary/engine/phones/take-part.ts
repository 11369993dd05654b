import {
  addPart,
  inlineOf,
  type MessagePart,
  type MessageRecord,
} from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** A message that is kept here while parts of its files are still to come. */
export interface PartsHeld {
  rec: MessageRecord
  /** By the file’s index, then by where in the file they begin. */
  parts: Map<number, Map<number, Uint8Array>>
}

/** Takes one part of a message’s file: "whole" once all files of the message are here. */
export function takePart(
  n: FeatureState,
  { rec, parts }: PartsHeld,
  part: MessagePart,
): 'bad' | 'kept' | 'whole' {
  const { files = [] } = rec
  const file = files[part.file]
  if (!file || inlineOf(rec).has(part.file)) return 'bad'

  const own = n.h.files.own()
  if (!own.exists(fileKey(rec.id, part.file))) {
    const pieces = parts.get(part.file) ?? new Map<number, Uint8Array>()
    parts.set(part.file, pieces)
    const whole = addPart(file, pieces, part)
    if (whole === 'kept') return 'kept'
    parts.delete(part.file)
    if (whole === 'bad') return 'bad'
    own.writeBytes(fileKey(rec.id, part.file), whole)
  }
  return files.every((_, index) => own.exists(fileKey(rec.id, index))) ? 'whole' : 'kept'
}

/** Where a message’s file lies among the app’s own files. */
export function fileKey(message: string, index: number): string {
  return `files/${message}/${index}`
}
