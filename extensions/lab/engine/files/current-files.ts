import { perEngine } from '#packages/engine'

/** The file that each tool’s view shows last, by the tool’s id: its path in the Lab. */
export const currentFiles = perEngine(() => new Map<string, string>())
