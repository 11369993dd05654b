import {
  type Card,
  cardOrThrow,
  type FunctionContext,
  isRecord,
  TessaryError,
} from '#packages/contracts'
import { design } from '../store/design.ts'

/** How a function’s run calls another one. */
export type Call = FunctionContext['call']

/** Why Code is called, as its runs show it. */
const REASON = 'Build it, from Design'

/** What Code answers, also when it refuses: then the card has failed. */
export function askCode(
  call: Call,
  name: 'code.project' | 'code.change',
  input: object,
): Promise<Card> {
  return call(name, input, { reason: REASON }).catch(cardOrThrow)
}

/** Calls from outside any function’s run. */
export const callAsDesign: Call = (name, input, more) =>
  design().e.dispatch(name, input, { origin: 'app', app: 'design' }, more)

/** A refusal of Code’s in its own words; `line` and `fix` stand in for those that it doesn’t give. */
export function refusalOf({ error }: Pick<Card, 'error'>, line: string, fix?: string) {
  return new TessaryError(error?.line || line, { fix: error?.fix ?? fix, status: 409 })
}

/** A card’s data; empty when it has none. */
export function dataOf({ data }: Pick<Card, 'data'>): Record<string, unknown> {
  return isRecord(data) ? data : {}
}

/** A text that says something. */
export function textFrom(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined
}
