import { defineStorage } from '#packages/store'

export const storage = defineStorage({ id: 'figma', kind: 'connector' })
