import { defineStorage } from '#packages/store'

/** The folder of the person’s work where notes go when nobody says where. */
export const NOTES = 'Notes'

export const storage = defineStorage({ id: 'files', kind: 'connector', work: [NOTES] })
