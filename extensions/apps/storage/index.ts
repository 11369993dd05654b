import { defineStorage } from '#packages/store'

/** No rows: those and the pins are the home’s settings, the rest lies with each extension. */
export const storage = defineStorage({ id: 'apps', kind: 'extension' })
