import { isRecord, present } from '#packages/contracts'
import type { Attachment } from '#packages/engine'
import type { SlackMessage } from '../client/types.ts'
import { firstLine } from './plain-text.ts'

type Fields = Record<string, unknown>

const GONE = ['tombstone', 'hidden_by_limit']
const THUMBS = ['thumb_360', 'thumb_480', 'thumb_720', 'thumb_160', 'thumb_pdf', 'thumb_video']

/** What a message carries: its files first, then the previews of its links. */
export function attachmentsOf({ files, attachments }: SlackMessage): Attachment[] {
  return [...shownFiles(files).map(fileAttachment), ...records(attachments).flatMap(linkPreview)]
}

/** Its files as functions list them. */
export function filesOf({ files }: SlackMessage) {
  return shownFiles(files).map((file) => {
    const media = textIn(file, 'mimetype')
    return {
      name: textIn(file, 'name') || textIn(file, 'title') || 'File',
      type: (textIn(file, 'filetype') || media.split('/')[1] || 'file').toLowerCase(),
      size: positive(file.size) ?? null,
      image: media.startsWith('image/'),
    }
  })
}

/** Those that can still be opened. */
function shownFiles(files: unknown) {
  return records(files).filter((file) => !GONE.includes(textIn(file, 'mode')))
}

function fileAttachment(file: Fields): Attachment {
  const media = textIn(file, 'mimetype')
  const isPicture = media.startsWith('image/')
  const name = (textIn(file, 'name') || textIn(file, 'title')).trim()
  const ending = /\.([a-z0-9]{1,6})$/i.exec(name)?.[1]
  const type = textIn(file, 'filetype') || media.split('/')[1] || ending
  return present<Attachment>({
    kind: isPicture ? 'picture' : 'file',
    name: name || (isPicture ? 'Picture' : 'File'),
    type: type?.toLowerCase() || (isPicture ? 'picture' : 'file'),
    size: positive(file.size),
    thumb: firstHttps(file, THUMBS),
    ...(isPicture && measures(file.original_w, file.original_h)),
    link: firstHttps(file, ['permalink']),
  })
}

function linkPreview(preview: Fields): Attachment[] {
  const link = firstHttps(preview, ['title_link', 'from_url', 'original_url'])
  const thumb = firstHttps(preview, ['image_url', 'thumb_url'])
  const words = ['title', 'text', 'pretext'].map((key) => firstLine(preview[key])).find(Boolean)
  if (!link && !thumb && !words) return []
  const host = link && URL.parse(link)?.hostname.replace(/^www\./, '')
  const site = textIn(preview, 'service_name').trim() || host
  const size = preview.image_url ? 'image' : 'thumb'
  return [
    present<Attachment>({
      kind: 'link',
      name: words || site || 'Link',
      type: site || 'link',
      thumb,
      ...measures(preview[`${size}_width`], preview[`${size}_height`]),
      link,
    }),
  ]
}

function measures(across: unknown, down: unknown) {
  const [width, height] = [positive(across), positive(down)]
  return width && height ? { width, height } : {}
}

function positive(value: unknown) {
  return typeof value === 'number' && value > 0 ? Math.round(value) : undefined
}

function firstHttps(fields: Fields, keys: string[]) {
  return keys.map((key) => textIn(fields, key)).find((link) => link.startsWith('https://'))
}

function textIn(fields: Fields, key: string): string {
  const value = fields[key]
  return typeof value === 'string' ? value : ''
}

function records(list: unknown): Fields[] {
  return Array.isArray(list) ? list.filter(isRecord) : []
}
