const MOST_LISTS = 300_000
/** What is nested deeper could be read, and then not be written again. */
const MOST_LEVELS = 500

/**
 * Whether JSON of somebody else’s making is read about as fast as its length says. A few megabytes
 * of empty lists take more than a second, in which this process does nothing else.
 */
export function isLight(json: string): boolean {
  let lists = 0
  let level = 0
  let inText = false
  for (let at = 0; at < json.length; at++) {
    const letter = json[at]
    if (letter === '\\') at += 1
    else if (letter === '"') inText = !inText
    else if (inText) continue
    else if (letter === ']' || letter === '}') level -= 1
    else if (letter === '[' || letter === '{') {
      lists += 1
      level += 1
      if (lists > MOST_LISTS || level > MOST_LEVELS) return false
    }
  }
  return true
}
