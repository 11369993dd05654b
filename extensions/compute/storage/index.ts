import { defineStorage } from '#packages/store'

export const storage = defineStorage({
  id: 'compute',
  kind: 'extension',
  /** The desktop shell reads the machines too, when it removes the home. */
  own: ['machines.json'],
})
