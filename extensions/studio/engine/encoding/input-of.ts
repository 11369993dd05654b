import type { AttachmentRef } from '../making/types/records.ts'
import { notBuilt } from '../state/not-built.ts'
import type { PreparedInput } from '../types/input.ts'

/** An attachment as the file that a model is sent. What must be made for it goes into `folder`. */
export async function inputOf(ref: AttachmentRef, folder: string): Promise<PreparedInput> {
  return notBuilt('inputOf', ref, folder)
}
