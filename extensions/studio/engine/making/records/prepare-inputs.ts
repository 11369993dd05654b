import { inputOf } from '../../encoding/input-of.ts'
import type { PreparedInput } from '../../types/input.ts'
import type { AttachmentRef, MakingAttachment } from '../types/records.ts'

/** Attachments as the files that models are sent; what must be made for them goes into the folder. */
export async function prepareInputs(
  attachments: readonly (AttachmentRef | MakingAttachment)[],
  folder: string,
): Promise<PreparedInput[]> {
  const inputs: PreparedInput[] = []
  // One after another: big pictures are made smaller.
  for (const [index, attachment] of attachments.entries()) {
    // The same clip is the same upload, wherever it was dropped.
    const { slot, role, ...ref }: MakingAttachment = attachment
    inputs.push({ ...(await inputOf(ref, folder)), index, ...(role ? { role } : {}) })
  }
  return inputs
}
