/** Words that say nothing of what an extension is about. */
const SMALL = new Set(
  `a an the and or but of for to in on at by with from into onto that which who whom whose this
  these those it its is are be was were when where while if then so as i me my we us our you your
  they them their make makes made making build extension app apps tool something thing please can
  could would should will want need let lets some any every each all new one`.split(/\s+/),
)

const MOST_WORDS = 3

/** What the id of an extension begins as that was asked for in these words. */
export function idWords(words: string): string {
  const telling = words
    .toLowerCase()
    .replace(/[’']/g, '')
    .split(/[^a-z0-9]+/)
    .filter((word) => /[a-z]/.test(word) && !SMALL.has(word))
  return telling.slice(0, MOST_WORDS).join('') || 'mine'
}
