import type { Area } from '../types/areas.ts'

/** The person’s people and chats in one sealed file, in a folder that they picked. */
export const backups: Area = {}
