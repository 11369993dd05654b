import { wordsOf } from '../normal/content-type.ts'

const BASE64_RUN = /[\w+/-]{16,}={0,2}/g

/** Swaps the words that a text holds as base64: a JSON body in a signed link, a name in a sign-in. */
export function swapBase64(text: string, swap: (words: string) => string): string {
  if (text.length < 16) return text
  return text.replace(BASE64_RUN, (run) => {
    if (/^[\da-f]+$/i.test(run)) return run
    const words = wordsOf(Buffer.from(run, 'base64'), '')
    const swapped = words && swap(words)
    if (!swapped || swapped === words) return run
    const inLink = /[-_]/.test(run)
    const bare = Buffer.from(swapped).toString('base64url')
    const encoded = inLink ? bare : bare.replaceAll('-', '+').replaceAll('_', '/')
    // A run that needed no padding may have got some: strict readers refuse one without it.
    const padded = run.endsWith('=') || (!inLink && run.length % 4 === 0)
    return padded ? encoded.padEnd(Math.ceil(encoded.length / 4) * 4, '=') : encoded
  })
}
