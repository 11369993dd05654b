import type { ShownAttachment } from '#packages/engine'
import type { Face, FeedItem, ItemState, OrganizeRow } from '../../engine/types.ts'
import { placeWords } from '../place-words.ts'
import { addressAt, itemRoute } from '../places.ts'
import { lineAfter } from './line-after.ts'

/** One row of a list, wherever it comes from. */
export interface ShownRow {
  id: string
  at: number
  who: string
  faces: readonly Face[]
  title: string
  /** The words after the title. */
  line: string
  service: string
  place: string
  attachments?: readonly ShownAttachment[]
  state: ItemState
  fresh: boolean
  /** How many messages its conversation has. */
  messages?: number
  /** What its conversation is: "a pull request". */
  story?: string
  mentionsYou?: boolean
  /** Nobody wrote it: a bot did, or another workspace. */
  bot?: boolean
  /** Where it is opened: "#/inbox/item/m-1". */
  open: string
  /** The label that it lies under. Such a row stands for one message, not for a conversation. */
  folded?: OrganizeRow['folded']
  /** It stands for one message, wherever it lies. */
  alone: boolean
}

export function rowOf(row: OrganizeRow): ShownRow {
  const { id, at, who, pic, faces, chip, title, text, attachments, state, fresh, story } = row
  return {
    id,
    at,
    who,
    faces: faces ?? [{ name: who, pic }],
    title: story?.head.title ?? title,
    line: lineAfter(story?.head.title ?? title, text),
    service: chip.source,
    place: placeWords(chip.name, chip.account, who),
    attachments,
    state,
    fresh: story?.fresh ?? fresh,
    messages: story && story.earlier.count + 2,
    story: story?.words,
    bot: row.bot,
    open: addressAt(itemRoute(id)),
    folded: row.folded,
    alone: row.folded !== undefined,
  }
}

export function rowOfItem(item: FeedItem, nameOf: (app: string) => string): ShownRow {
  const { id, kind, at, sender, pic, faces, title, text, source, place, account, state } = item
  const who = sender || nameOf(source)
  return {
    id,
    at,
    who,
    faces: faces ?? [{ name: who, pic }],
    title,
    line: lineAfter(title, text),
    service: source,
    place: placeWords(place || nameOf(source), account, who),
    attachments: item.attachments,
    state,
    fresh: false,
    mentionsYou: item.mentionsYou,
    bot: kind !== 'message',
    open: kind === 'ask' ? item.link : addressAt(itemRoute(id)),
    alone: true,
  }
}

/** While the later pages are read anew, they may still hold what moved to the first. */
export function eachOnce(rows: readonly ShownRow[]): ShownRow[] {
  return [...new Map(rows.map((row) => [row.id, row])).values()]
}
