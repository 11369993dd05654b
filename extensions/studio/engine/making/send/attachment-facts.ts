import { badInput } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { notMedia } from '../../library/import-stream.ts'
import { library } from '../../library/library.ts'
import { nameOf } from '../../library/name-of.ts'
import { getInput, getOutput } from '../records/lookups.ts'
import type { AttachmentFacts } from '../types/ask.ts'
import type { MakingAttachment } from '../types/records.ts'

/** What an attachment is. Throws 400 when it is gone. */
export function attachmentFacts(attachment: MakingAttachment): AttachmentFacts {
  if (attachment.kind === 'file') {
    const sound = getInput(attachment.fileId)
    if (!sound) throw badInput('An attached sound was deleted.')
    return { kind: 'audio', width: 0, height: 0, duration: sound.duration }
  }
  if (attachment.kind === 'output') {
    const output = getOutput(attachment.outputId)
    if (!output) throw badInput('An attached result was deleted.')
    const { kind, width = 0, height = 0, duration = 0 } = output
    return { kind, width, height, duration }
  }

  const item = library().get(attachment.itemId)
  if (!item || item.state === 'missing') {
    throw badInput('An attached item isn’t in the Library any more.')
  }
  if (item.state === 'trash') {
    throw badInput(`An attached item is in ${platformWords().trash}: restore it first.`)
  }
  const { kind, width = 0, height = 0, seconds = 0 } = item
  if (kind === 'dataset') throw notMedia(nameOf(item))
  return { kind: kind === 'sound' ? 'audio' : kind, width, height, duration: seconds }
}
