/**
 * What a row says after its title, which is often the text’s first sentence, or its beginning:
 * nothing is told twice. A title names people without the “@” that the text has.
 */
export function lineAfter(title: string, text: string): string {
  const line = text.replace(/\s+/g, ' ').trim()
  const begun = title.replace(/…$/, '')
  const end = endOf(begun, line)
  if (end === undefined) return line
  const rest = line.slice(end)
  const isWithinWord = /^[\p{L}\p{N}]/u.test(rest)
  if (begun !== title) return isWithinWord ? `…${rest}` : rest.trim()
  // “Re” doesn’t begin “Regards from Rome”.
  return isWithinWord ? line : rest.trim()
}

/** Whether a title is only how its text begins. */
export function isBeginning(title: string, text: string): boolean {
  return text.trim() !== '' && lineAfter(title, text) !== text.replace(/\s+/g, ' ').trim()
}

/** Where in a text its beginning ends; undefined when it begins otherwise. */
function endOf(beginning: string, text: string): number | undefined {
  let at = 0
  for (const letter of beginning) {
    if (text[at] === '@' && letter !== '@') at++
    if (!text.startsWith(letter, at)) return undefined
    at += letter.length
  }
  return at
}
