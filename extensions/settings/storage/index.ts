import { defineStorage } from '#packages/store'

export const storage = defineStorage({
  id: 'settings',
  kind: 'extension',
  /** The open fonts that were got, and the folders in which coding helpers change themes. */
  own: ['fonts', 'themes'],
})
