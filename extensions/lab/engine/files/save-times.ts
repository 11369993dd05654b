import { perEngine } from '#packages/engine'

/** When the Lab itself last saved each file, by its full path: a run that went on meanwhile didn’t make it. */
export const saveTimes = perEngine(() => new Map<string, number>())
