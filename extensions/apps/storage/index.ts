import { defineStorage } from '#packages/store'

/** Nothing of its own: rows and pins are the home’s settings, the rest lies with each extension. */
export const storage = defineStorage({ id: 'apps', kind: 'extension' })
