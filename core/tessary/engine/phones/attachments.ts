import { ATTACH_BYTES, ATTACH_MOST, badInput, isRecord } from '#packages/contracts'
import { keepAttachedFile } from '#packages/engine'
import type { FeatureState } from '../types/feature-state.ts'
import { bytesOf } from './bytes-of.ts'
import { attachmentName, uploadNamed, uploadsOf } from './uploads.ts'

export const TOO_MANY = 'Six photos or files at most in one turn.'

/**
 * Saves what a phone attached to a turn, and gives the paths in its order. The uploads among it are
 * forgotten once all is saved: a turn that fails before can be sent again.
 */
export async function takeAttachments(n: FeatureState, attachments: unknown): Promise<string[]> {
  if (attachments === undefined || attachments === null) return []
  if (!Array.isArray(attachments)) throw badInput('Attachments come as a list.')
  if (attachments.length > ATTACH_MOST) throw badInput(TOO_MANY)

  const files = attachments.map((attachment) => attachedFile(n, attachment))
  const paths = await Promise.all(
    files.map(({ name, bytes }) => keepAttachedFile(n.e.store, name, bytes)),
  )
  for (const { upload } of files) if (upload) uploadsOf(n).delete(upload)
  return paths
}

function attachedFile(n: FeatureState, attachment: unknown) {
  const { upload: id, name, data } = isRecord(attachment) ? attachment : {}
  if (id === undefined) return { name: attachmentName(name), bytes: bytesOf(data, ATTACH_BYTES) }
  const upload = uploadNamed(n, id)
  if (upload.got < upload.size) throw badInput('That upload isn’t all here yet.')
  return { name: upload.name, bytes: Buffer.concat(upload.parts), upload: upload.id }
}
