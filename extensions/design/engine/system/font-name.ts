import { parse } from 'node:path'
import type { FaceReading } from './font-file.ts'

/** The first that fits counts: "extralight" holds "light" too. */
const WEIGHTS: readonly [RegExp, number][] = [
  [/hairline|thin/, 100],
  [/(?:extra|ultra)-?light/, 200],
  [/light/, 300],
  [/(?:semi|demi)-?bold/, 600],
  [/(?:extra|ultra)-?bold/, 800],
  [/black|heavy/, 900],
  [/bold/, 700],
  [/medium/, 500],
]

/** 700 for "Bold Italic"; 400 when no word names a weight. */
export function weightOfWords(text: string): number {
  const words = text.toLowerCase()
  return WEIGHTS.find(([pattern]) => pattern.test(words))?.[1] ?? 400
}

/** A guess from the file’s name alone: "Inter-BoldItalic.ttf". */
export function fontFromName(fileName: string): FaceReading {
  const stem = parse(fileName).name
  const [head, ...rest] = stem.split(/[-_]/)
  const words = rest.join(' ')
  const variable = /variable|(?<![a-z\d])vf(?![a-z\d])|\[wght/i.test(stem)
  return {
    family: (head || stem).replace(/(?<=[a-z])(?=[A-Z])/g, ' ').trim(),
    weight: variable ? '100 900' : String(weightOfWords(words)),
    style: /italic|oblique/i.test(words) ? 'italic' : 'normal',
  }
}
