import { isGroupId } from '#packages/contracts'
import type { MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import type { Ring } from '#packages/engine'
import { heldFriend } from '../friends/records.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** The letters of a message that a notification shows at most. */
const RING_BODY_MOST = 140

/** What this computer’s own notification says of a message; nothing for a chat that isn’t held. */
export function messageRingOf(
  n: FeatureState,
  chat: string,
  record: MessageRecord,
): Ring | undefined {
  const nameOf = (handle: string) => heldFriend(n, handle)?.name ?? `@${handle}`
  if (isGroupId(chat)) {
    const group = n.on.groupIn(chat)
    if (!group) return undefined
    const body = `${nameOf(record.from)}: ${firstLineOf(record, { lower: true })}`
    return { title: group.title, body, open: `#/tessary/group/${encodeURIComponent(chat)}` }
  }
  if (chat === 'self' || !heldFriend(n, chat)) return undefined
  const open = `#/tessary/friend/${encodeURIComponent(chat)}`
  return { title: nameOf(chat), body: firstLineOf(record), open }
}

/** The first line of a message, or what it brings without words; `lower` within a sentence. */
export function firstLineOf(
  { words, notice, files = [] }: MessageRecord,
  { lower = false } = {},
): string {
  const [line] = /\S.*/.exec(notice?.title ?? words) ?? []
  if (line) {
    const start = line.slice(0, RING_BODY_MOST * 10)
    return cut(start.replace(/\s+/g, ' ').trim())
  }
  const [file] = files
  if (!file) return ''
  const arePictures = files.every(({ type }) => type.startsWith('image/'))
  if (files.length === 1 && !arePictures) return file.name
  if (files.length > 1) return `${files.length} ${arePictures ? 'pictures' : 'files'}`
  return lower ? 'a picture' : 'A picture'
}

/** By whole characters: half an emoji shows as a question mark. */
function cut(line: string): string {
  const letters = [...line]
  if (letters.length <= RING_BODY_MOST) return line
  return `${letters
    .slice(0, RING_BODY_MOST - 1)
    .join('')
    .trimEnd()}…`
}
