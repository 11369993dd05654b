/*
 * Builds the explanation of a failed request. Text is first parsed into a record; `kindOf` then
 * gives its kind and, where one fits, an exact failure. Those facts, with the names of service,
 * maker and model, are gathered into one `Told`, which the exact failure’s own function or the
 * general one of its kind turns into a line and a fix. `whyLine` later joins line, quote and cost
 * into one text. Nothing is stored between calls.
 */
import { usd } from '../money.ts'
import { fieldWords } from './fields.ts'
import { KIND_LINES } from './kind-lines.ts'
import { kindOf } from './kind-of.ts'
import { makerOfRefusal } from './makers.ts'
import { parseFailure } from './parse-failure.ts'
import type { Told } from './told.ts'
import type { Explanation, FailureContext, FailureRecord, FailureVia } from './types.ts'
import { cleanWords } from './wording.ts'

const SERVICE_NAMES: Readonly<Record<FailureVia, string>> = {
  openrouter: 'OpenRouter',
  runware: 'Runware',
  elevenlabs: 'ElevenLabs',
  apple: 'this Mac',
  studio: 'Studio',
}

/** Where to add money, as people would type it. */
const CREDITS: Partial<Record<FailureVia, string>> = {
  openrouter: 'openrouter.ai/settings/credits',
  runware: 'my.runware.ai/wallet',
  elevenlabs: 'elevenlabs.io (your plan)',
}

/** Says why a request failed, what to do about it and what it cost. */
export function explain(failure: FailureRecord | string, context: FailureContext): Explanation {
  const record = typeof failure === 'string' ? parseFailure(failure, context.via) : failure
  // `exact` and `match` belong together: an exact failure’s `tell` may read the groups of its own
  // match.
  const { kind, field, exact, match } = kindOf(record)
  // Other kinds get no attachment number even if their message holds `content[2]`. For these two,
  // `content[2]` gives place 2 and index 1; `content[0]`, or no such mark, gives null.
  const attached = kind === 'input' || kind === 'attachment'
  // The first part of what is sent holds the words.
  const place = attached ? Number(/content\[(\d+)\]/.exec(record.message)?.[1] ?? 0) : 0
  const told: Told = {
    ...whoTold(record, context),
    record,
    message: record.message,
    match: match ?? [],
    model: context.model || 'The model',
    id: context.id,
    field: fieldWords(exact?.field ?? (record.parameter || field)),
    sentIndex: place > 0 ? place - 1 : null,
  }

  const { line, fix } = (exact?.tell ?? KIND_LINES[kind])(told)
  // The service’s words are left out when the line already holds them, as with a `tool` failure,
  // whose line is the message itself.
  const words = cleanWords(record.message)
  return {
    kind,
    line,
    said: words && !line.includes(words) ? words : null,
    by: told.by,
    param: told.field?.words ?? null,
    fix,
    cost: costWords(context),
    detail: typeof failure === 'string' ? failure : detailOf(record),
    sentIndex: told.sentIndex,
    retryAfter: record.retryAfter ?? null,
  }
}

/** Whether the line was written for these very words, so that quoting them adds nothing. */
export function saidExactly(record: FailureRecord): boolean {
  return kindOf(record).exact?.tell !== undefined
}

/** The explanation as the end of a failed run. */
export function whyLine({ line, said, by, cost }: Explanation): string {
  // `said` may be null, and the filter then drops it along with its space.
  return [line, said && quote(by, said), cost && `${cost}.`].filter(Boolean).join(' ')
}

function quote(by: string, said: string) {
  const words = said.length > 400 ? `${said.slice(0, 400)}…` : said
  // A quote that already ends its sentence gets no second full stop.
  return `${by} said: “${words}”${/[.!?…]$/.test(words) ? '' : '.'}`
}

function whoTold(record: FailureRecord, context: FailureContext) {
  // A failure raised by Studio itself is told under the service the request was meant for, so a
  // `no_key` record reads “Runware isn’t connected”.
  const via = record.via === 'studio' ? (context.via ?? 'studio') : record.via
  const service = SERVICE_NAMES[via]
  const maker = record.upstream || makerOfRefusal(record.message)
  // A service that names itself as the maker counts as no upstream; otherwise `by` would read
  // “Runware (through Runware)”.
  const upstream = maker?.toLowerCase() === service.toLowerCase() ? undefined : maker
  // Advising the model that has just failed would be no help, so it is dropped as the alternative.
  const other = context.other === context.model ? undefined : context.other
  return {
    service,
    credits: CREDITS[via],
    upstream,
    who: upstream ?? service,
    by: upstream ? `${upstream} (through ${service})` : service,
    other,
    orOther: other ? `, or use ${other}` : '',
    elsewhere: context.both ? ELSEWHERE[via] : undefined,
  }
}

/**
 * Where else to send it, for the two services that stand in for each other; used when the context
 * says that both can take the request.
 */
const ELSEWHERE: Partial<Record<FailureVia, string>> = {
  openrouter: 'Runware',
  runware: 'OpenRouter',
}

function costWords({ charged = 0, estimated }: FailureContext) {
  // Written as a negation so that NaN counts as no charge too, along with zero and negative
  // amounts.
  if (!(charged > 0)) return 'Not charged'
  if (!estimated) return `Charged ${usd(charged)}`
  return `${usd(charged, { about: true })} may be charged: it was already sent`
}

function detailOf({ status, code, type, message }: FailureRecord) {
  // Empty parts and a status of 0 drop out, giving for example “invalidWidth · Invalid value for
  // width parameter.”
  return [status && `HTTP ${status}`, code, type, message].filter(Boolean).join(' · ')
}
