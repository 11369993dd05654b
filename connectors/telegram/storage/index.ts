import { defineStorage } from '#packages/store'

export const storage = defineStorage({ id: 'telegram', kind: 'connector' })
