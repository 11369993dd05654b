import { defineInbox } from '#packages/engine'
import type { Detail } from '../conversations/detail.ts'
import { events } from './events/index.ts'
import { issueView } from './issue-view.ts'
import { keptView } from './kept-view.ts'
import { pullView } from './pull-view.ts'

export const inbox = defineInbox({
  stories: {
    pull: { words: 'a pull request', key: 'thread', fresh: 'something new in it' },
    issue: { words: 'an issue', key: 'thread', fresh: 'something new in it' },
  },
  view(item, store) {
    const read = store.read as Detail | null | undefined
    if (!read) return keptView(item, store)
    const drawing = { store, me: read.me }
    return read.kind === 'pull' ? pullView(read, drawing) : issueView(read, drawing)
  },
  events,
})
