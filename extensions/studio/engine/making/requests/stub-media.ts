import { notBuilt } from '../../state/not-built.ts'
import type { AttachmentFacts } from '../types/ask.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import type { InputRole } from '../types/records.ts'

/** Stands for media that nobody prepared yet, so that a request can be built and checked. */
export function stubMedia(
  facts: readonly AttachmentFacts[],
  roles: readonly (InputRole | undefined)[],
  { tokens, entry }: { tokens?: string[][]; entry?: ModelEntry } = {},
): PreparedMedia {
  return notBuilt('stand-ins for media', facts, roles, tokens, entry)
}
