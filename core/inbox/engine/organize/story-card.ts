import { present } from '#packages/contracts'
import { clip } from '../items/clip.ts'
import { firstOfEach, isNew, storyEnds, storyWords } from '../stories/story.ts'
import type { InboxItem, StoryCard, StoryMessage } from '../types.ts'
import { carriedParts, picOf } from '../views/present.ts'
import { whoOf } from './who-of.ts'

/** Characters of a message that lists show. */
export const TEXT = 600

/** How many of those who wrote between a story’s ends are shown. */
const FACES = 3

/** The conversation that a row stands for; undefined for a message that is alone. */
export function storyCard(item: InboxItem, now: number): StoryCard | undefined {
  const ends = storyEnds(item)
  const { head, newest, count } = ends
  if (count < 2) return undefined
  const people = count > 2 ? firstOfEach(item, ends, FACES) : []
  return present({
    id: head.id,
    words: storyWords(newest),
    head: present({ ...storyMsg(head), title: head.subject }),
    earlier: {
      count: count - 2,
      faces: people.map((first) => present({ name: nameOf(first), pic: picOf(first) })),
    },
    newest: storyMsg(newest),
    fresh: isNew(newest, now),
  })
}

export function storyMsg(item: InboxItem): StoryMessage {
  return present({
    id: item.id,
    at: item.at,
    who: nameOf(item),
    pic: picOf(item),
    you: item.mine,
    text: clip(item.text, TEXT),
    ...carriedParts(item),
  })
}

function nameOf(item: InboxItem) {
  return item.mine ? 'You' : whoOf(item)
}
