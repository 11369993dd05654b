import { notBuilt } from '../../state/not-built.ts'
import type { PreparedRequest } from '../types/ask.ts'

/** The prompt as the model will read it; null unless it names attachments there. */
export function promptPreview(prepared: PreparedRequest): string | null {
  return prepared.model.video?.promptLabels ? notBuilt('naming attachments', prepared) : null
}
