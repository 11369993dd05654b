import { getOutput, getRequest } from '../records/lookups.ts'
import { sentPrompt } from '../requests/sent-prompt.ts'
import { stubMedia } from '../requests/stub-media.ts'
import type { PreparedRequest } from '../types/ask.ts'
import type { MakingAttachment } from '../types/records.ts'

/** The prompt as the model will read it; null unless it names attachments there. */
export function promptPreview(prepared: PreparedRequest): string | null {
  const { model, task, prompt, refs, items } = prepared
  if (!model.video?.promptLabels) return null
  const facts = items.map(({ kind, seconds = 0 }) => ({
    kind,
    width: 0,
    height: 0,
    duration: seconds,
  }))
  const roles = refs.map(({ role }) => role)
  return sentPrompt(
    model,
    task.id,
    prompt,
    stubMedia(facts, roles, { tokens: refs.map(attachmentNames) }),
  )
}

/** How the person’s words may name it. */
function attachmentNames(attachment: MakingAttachment, index: number): string[] {
  const output = attachment.kind === 'output' ? getOutput(attachment.outputId) : undefined
  const request = output && getRequest(output.request)
  return [`@${index + 1}`, ...(request ? [`@${request.seq}.${output.idx}`] : [])]
}
