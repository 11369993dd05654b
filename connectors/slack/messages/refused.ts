import { present, TessaryError } from '#packages/contracts'
import { refusalOf } from '../client/method.ts'

/** Why Slack didn’t take something, and what to do then. */
export interface Refusal {
  what: string
  fix: string
  status: number
}

/** The failure in words where Slack’s word has some; any other as it is. */
export function refused(
  error: unknown,
  refusals: Record<string, Refusal>,
  nothing: string,
): unknown {
  const detail = refusalOf(error)
  const refusal = detail && Object.hasOwn(refusals, detail) ? refusals[detail] : undefined
  if (!refusal) return error
  const { what, fix, status } = refusal
  return new TessaryError(
    `Slack didn’t take it: ${what}. ${nothing}`,
    present({ detail, fix, status }),
  )
}

/** The same refusal for several words of Slack’s. */
export function forAll(words: string[], refusal: Refusal): Record<string, Refusal> {
  return Object.fromEntries(words.map((word) => [word, refusal]))
}
