import { parseJson } from '#packages/contracts'

const FENCED = /```(?:json)?([\s\S]*?)```/

/**
 * The one JSON value in a model’s answer, which may stand in a fenced block or among words.
 * Throws when there is none, or with the reader’s own reason.
 */
export function jsonIn(text: string): unknown {
  // First as it is: a text inside the value may hold a fenced block of its own.
  const whole = parseJson(text)
  if (whole !== undefined) return whole

  const inside = (FENCED.exec(text)?.[1] ?? text).trim()
  const block = parseJson(inside)
  if (block !== undefined) return block

  const start = inside.search(/[{[]/)
  const end = Math.max(inside.lastIndexOf('}'), inside.lastIndexOf(']'))
  if (start < 0 || end < start) throw new Error('no JSON in the answer')
  return JSON.parse(inside.slice(start, end + 1))
}
