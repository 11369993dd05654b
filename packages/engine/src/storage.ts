import { defineStorage } from '#packages/store'

/** What the engine itself keeps in a home. */
export const storage = defineStorage({
  id: 'engine',
  kind: 'core',
  own: ['attached'],
  cache: ['tools', 'people'],
})
