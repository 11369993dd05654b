import { isRecord, parseJson } from '#packages/contracts'

/** The last line that a tool printed, as JSON; empty when it isn’t. */
export function lastAnswer(output: string): Record<string, unknown> {
  const answer = parseJson(output.trim().split(/\r?\n/).at(-1) ?? '')
  return isRecord(answer) ? answer : {}
}
