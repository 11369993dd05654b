import { defineInbox } from '#packages/engine'
import { events } from './events.ts'
import { slackView } from './slack-view.ts'

export const inbox = defineInbox({
  stories: {
    dm: { words: 'a direct message', key: 'thread', fresh: 'a new message in it' },
    thread: { words: 'a thread', key: 'thread', fresh: 'a new reply in it' },
  },
  view: slackView,
  events,
})
