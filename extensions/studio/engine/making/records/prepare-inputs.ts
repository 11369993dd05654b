import { inputOf } from '../../encoding/input-of.ts'
import type { PreparedInput } from '../../types/input.ts'
import type { AttachmentRef, MakingAttachment } from '../types/records.ts'

/** Attachments as the files that models are sent; what must be made for them goes into the folder. */
export async function prepareInputs(
  refs: readonly (AttachmentRef | MakingAttachment)[],
  folder: string,
): Promise<PreparedInput[]> {
  const inputs: PreparedInput[] = []
  // One after another: big pictures are made smaller.
  for (const [index, ref] of refs.entries()) {
    const input = await inputOf(ref, folder)
    const role = 'role' in ref ? ref.role : undefined
    inputs.push({ ...input, index, ...(role ? { role } : {}) })
  }
  return inputs
}
