import { present } from '#packages/contracts'
import { clip } from '../items/clip.ts'
import { stateOf } from '../items/states.ts'
import { titleOf } from '../items/title.ts'
import { placeId } from '../places/places.ts'
import { isNew } from '../stories/story.ts'
import type { InboxItem, OrganizeRow, StoryCard } from '../types.ts'
import { carriedParts, facesOf, picOf } from '../views/present.ts'
import { chipOf } from './chip-of.ts'
import { TEXT } from './story-card.ts'
import { whoOf } from './who-of.ts'

/** An item as one row of a list; `story` when the row stands for its whole conversation. */
export function organizeRow(
  item: InboxItem,
  story: StoryCard | undefined,
  now: number,
): OrganizeRow {
  const { raised, link, from } = item
  return present<OrganizeRow>({
    id: item.id,
    at: item.at,
    who: whoOf(item),
    pic: picOf(item),
    faces: facesOf(item),
    chip: chipOf(item.service, placeId(item)),
    title: titleOf(item),
    text: clip(item.text, TEXT),
    ...carriedParts(item),
    state: stateOf(item, now),
    link,
    opens: raised && link.startsWith('#/') ? link : undefined,
    fresh: isNew(item, now),
    bot: item.bot || (raised && !from.name) ? true : undefined,
    story,
  })
}
