import { defineStorage } from '#packages/store'

/** Accounts and their keys belong to the connect code. */
export const storage = defineStorage({ id: 'sentry', kind: 'connector' })
