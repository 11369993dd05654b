import { talkOf } from '@tessary/agent'
import { defineEngine } from '@tessary/extension-sdk'
import { itemsIn } from '../lib/items.ts'

export const engine = defineEngine({
  routes: {
    'GET /items': (_, { folders }) => itemsIn(folders),
    // The query also stops the turn that works, or tells it more.
    'GET /talk': ({ query }) => talkOf(query.session ?? '', query),
  },
})
