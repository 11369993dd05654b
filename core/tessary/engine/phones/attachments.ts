import { ATTACH_BYTES, ATTACH_MOST, badInput, isRecord } from '#packages/contracts'
import { safeName } from '#packages/os'
import type { FeatureState } from '../types/feature-state.ts'
import { bytesOf } from './bytes-of.ts'
import { attachmentName, uploadNamed, uploadsOf } from './uploads.ts'

export const TOO_MANY = 'Six photos or files at most in one turn.'

/**
 * Saves what a phone attached to a turn, and gives the paths in its order. The uploads among it are
 * forgotten once all is saved: a turn that fails before can be sent again.
 */
export async function takeAttachments(
  n: FeatureState,
  thread: string,
  attachments: unknown,
): Promise<string[]> {
  if (attachments === undefined || attachments === null) return []
  if (!Array.isArray(attachments)) throw badInput('Attachments come as a list.')
  if (attachments.length > ATTACH_MOST) throw badInput(TOO_MANY)

  const files = attachments.map((attachment) => attachedFile(n, attachment))
  const cache = n.h.files.cache('tessary')
  const folder = safeName(thread, 80)
  const stamp = n.sw.now().toString(36)
  const paths = files.map(({ name, bytes }, index) =>
    cache.writeBytes(`${folder}/${stamp}-${index}-${name}`, bytes),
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
