import type { FileSettings } from '../engine/types/catalogue.ts'

/** What each tool does with files, by the tool’s id; "terminal" among them. */
export const FILE_SETTINGS: Record<string, FileSettings> = {}
