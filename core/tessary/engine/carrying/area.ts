import type { Area } from '../types/areas.ts'

/** People and chats on all computers of the person’s: a new one gets them, the others keep in step. */
export const carrying: Area = {}
