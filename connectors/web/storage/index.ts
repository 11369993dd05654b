import { defineStorage } from '#packages/store'

export const storage = defineStorage({ id: 'web', kind: 'connector' })
