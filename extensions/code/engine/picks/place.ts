import type { Place } from '../types.ts'

const HERE = new Set([
  '',
  ...['here', 'this', 'this one', 'this device', 'this computer', 'this mac'],
  ...['my computer', 'my mac', 'my laptop'],
])

/** Where a session runs, from a caller’s words; undefined for another device. */
export function onOf(words: string): Place | undefined {
  const where = words.trim().toLowerCase()
  if (HERE.has(where)) return 'here'
  return where.includes('cloud') ? 'cloud' : undefined
}
