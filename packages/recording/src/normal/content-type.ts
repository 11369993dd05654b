const WORDS = /json|text|xml|javascript|event-stream|ndjson|x-www-form-urlencoded|graphql|yaml/i

export function isWordsType(type: string): boolean {
  return WORDS.test(type)
}

export function isStream(type: string): boolean {
  return /event-stream|ndjson/i.test(type)
}

/** Undefined for bytes that aren’t words, by their type or in truth. */
export function wordsOf(bytes: Uint8Array, type: string): string | undefined {
  if (type && !isWordsType(type)) return undefined
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)
  } catch {
    return undefined
  }
}
