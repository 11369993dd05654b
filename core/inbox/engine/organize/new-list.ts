import { notHereYet } from '../not-here-yet.ts'
import type { LabelLine, OrganizeList, OrganizeQuery, StoryMessage } from '../types.ts'

export function newList(_query?: OrganizeQuery): OrganizeList {
  return notHereYet('newList')
}

/** By label: how many messages wait under it. */
export function labelsOf(_at: number): LabelLine[] {
  return notHereYet('labelsOf')
}

/** What lies between a story’s first message and its newest; undefined when there is none. */
export function storyEarlier(_id: string): StoryMessage[] | undefined {
  return notHereYet('storyEarlier')
}
