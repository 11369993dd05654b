import { defineStorage } from '#packages/store'

/** Accounts and their keys belong to the connect code, or to gh. */
export const storage = defineStorage({ id: 'github', kind: 'connector' })
