import type { Attachment } from '#packages/engine'
import { headerOf, type MailPart, partsOf } from './message.ts'

/** What a mail carries, without the pictures that stand in its text. */
export function filesOf(payload: MailPart | undefined): Attachment[] {
  return [...partsOf(payload)].flatMap((part) => {
    const { filename, mimeType, body } = part
    const name = filename?.trim()
    if (!name || !(body?.attachmentId || body?.size) || isInline(part)) return []
    return mailFile(name, mimeType, body.size)
  })
}

/** The same of the list that gog gives. */
export function gogFilesOf(list: unknown): Attachment[] {
  if (!Array.isArray(list)) return []
  return (list as { filename?: string; mimeType?: string; size?: number }[]).flatMap((file) => {
    const name = file.filename?.trim()
    return name ? mailFile(name, file.mimeType, file.size) : []
  })
}

/** `type` is the short word that the window shows: "pdf", "jpeg". */
function mailFile(name: string, mime = '', size?: number): Attachment {
  const [, ending] = /\.([a-z0-9]{1,6})$/i.exec(name) ?? []
  return {
    kind: mime.startsWith('image/') ? 'picture' : 'file',
    name,
    type: (ending ?? (mime.split('/')[1] || 'file')).toLowerCase(),
    ...(Number.isFinite(size) && Number(size) > 0 && { size: Math.round(Number(size)) }),
  }
}

function isInline(part: MailPart) {
  const disposition = headerOf(part, 'Content-Disposition') ?? ''
  return /^inline/i.test(disposition) && Boolean(headerOf(part, 'Content-ID'))
}
