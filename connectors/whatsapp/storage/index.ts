import { defineStorage } from '#packages/store'

/** The connect code keeps the linked device’s session there, and what it heard since. */
export const storage = defineStorage({ id: 'whatsapp', kind: 'connector', own: ['session'] })
