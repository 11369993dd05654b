import { present } from '#packages/contracts'
import { inbox } from '../bound.ts'
import { clip } from '../items/clip.ts'
import { firstOfEach, isNew, messagesBefore, storyEnds, storyWords } from '../stories/story.ts'
import type { InboxItem, StoryCard, StoryMessage } from '../types.ts'
import { carriedParts, picOf } from '../views/present.ts'
import { whoOf } from './who-of.ts'

/** Characters of a message that lists show. */
export const TEXT = 600

/** How much of a long conversation opens at once. */
const EARLIER_MOST = 500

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

/** What lies between a story’s first message and its newest; undefined when there is none. */
export function storyEarlier(id: string): StoryMessage[] | undefined {
  const item = inbox().items.get(id)
  if (!item) return undefined
  const { head, newest, count } = storyEnds(item)
  if (count < 2) return undefined
  return messagesBefore(newest, EARLIER_MOST)
    .filter((message) => message.id !== head.id)
    .map(storyMsg)
}

function storyMsg(item: InboxItem): StoryMessage {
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
