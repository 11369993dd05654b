import { CODES } from './codes.ts'
import { EXACT_FAILURES, type ExactFailure } from './exact-failures.ts'
import type { FailureKind, FailureRecord } from './types.ts'

interface KindOfFailure {
  kind: FailureKind
  /** The request field that its words or its code are about. */
  field?: string
  exact?: ExactFailure
  match?: readonly (string | undefined)[]
}

/** As much of a message as is stored: whole pages of HTML come back too, and are slow to search. */
const MESSAGE_MOST = 4_000

/** The words of each kind, then its HTTP statuses. The order decides. */
const SIGNS: readonly (readonly [kind: FailureKind, words: RegExp, ...statuses: number[]])[] = [
  ['copyright', /copyright/i],
  ['request', /TaskTypeConstraint|identified your task as video editing/i],
  [
    'input',
    /Input(?:Image|Video|Audio)SensitiveContent|input (?:image|video|audio)\b.*(?:sensitive|real person|may contain)|references were rejected|wouldn.t use/i,
  ],
  [
    'output',
    /(?:generated|output) (?:video|image|audio|content)[^.]*(?:moderation|rejected|flagged|sensitive)|Output\w*Sensitive/i,
  ],
  [
    'refused',
    /content.?moderat|moderation|safety|blocked|flagged|nsfw|usage polic|content polic|prohibited|refus|sensitive|Green net|guardrail/i,
  ],
  ['interrupted', /interrupted|restarted/i],
  ['disk', /ENOSPC|no space left|disk (?:is )?full/i],
  [
    'money',
    /insufficient (?:credits|balance|funds)|not enough .*credit|requires more credits|can only afford|add (?:more )?credits/i,
  ],
  ['limit', /monthly spending|spending limit|over (?:your|the) .*limit|month.?s limit/i],
  [
    'key',
    /invalid api key|api key (?:is )?(?:invalid|missing|revoked)|no auth credentials|didn.t accept this key|unauthori[sz]ed|user not found/i,
    401,
  ],
  // A keyframe is no key.
  ['key', /isn.t connected|add (?:its|an?|your) .*key(?! ?frame)|no .* key(?! ?frame)/i],
  ['setup', /bucket|uploads aren.t set up/i],
  [
    'model',
    /not a valid model|no endpoints found|model (?:was )?not found|unknown model|no such model|does not exist|is not available|isn.t one Studio can use|deprecated|discontinued/i,
    404,
  ],
  [
    'busy',
    /rate.?limit|too many requests|quota|overloaded|busy|temporarily|try again (?:later|shortly)|capacity|queue is full/i,
    429,
    503,
  ],
  ['timeout', /timed? ?out|took over \d+ minutes|didn.t answer in time|deadline/i, 408, 504],
  [
    'offline',
    /couldn.t reach|fetch failed|ECONNREFUSED|ENOTFOUND|ECONNRESET|socket hang up|network (?:error|is down)/i,
  ],
  ['download', /couldn.t download|download failed/i],
  [
    'unreadable',
    /format we can.t read|can.t be read|couldn.t (?:be )?decode|invalid data found|moov atom not found/i,
  ],
  [
    'empty',
    /didn.t return|finished without a (?:video )?link|without a link|returned (?:nothing|an empty)|empty (?:answer|stream|result)|no speech was found|non-JSON/i,
  ],
  [
    'attachment',
    /is missing$|was deleted|no longer in the Library|is in the Trash|image (?:is )?(?:too large|too small|corrupt|unreadable)|unsupported (?:image )?format|could not (?:be )?(?:fetch|download|decode)/i,
  ],
]

const SETTING_REFUSED =
  /invalid|not valid|isn.t valid|must be|should be|not supported|unsupported|out of range|missing required|is required|cannot be used together|cannot be set|expected|allowed values|definition of/i

/** What happened: by the words that a service is known for, then its codes, then any words. */
export function kindOf(record: FailureRecord): KindOfFailure {
  const message = record.message.slice(0, MESSAGE_MOST)
  for (const exact of EXACT_FAILURES) {
    const match = exact.words.exec(message)
    if (match) return { kind: exact.kind, field: exact.field, exact, match }
  }

  const meaning = CODES.get(record.type ?? '') ?? CODES.get(record.code ?? '')
  if (meaning && !isVague(meaning, record)) return meaning
  const sign = SIGNS.find(
    ([kind, words, ...statuses]) =>
      words.test(message) ||
      statuses.includes(record.status ?? 0) ||
      (kind === 'download' && record.stage === 'download'),
  )
  if (sign) return { kind: sign[0] }
  if (meaning) return meaning

  const status = record.status ?? 0
  const settings = record.parameter || SETTING_REFUSED.test(message)
  if (settings || status === 400 || status === 422) return { kind: 'param' }
  return { kind: status >= 500 ? 'provider' : 'unknown' }
}

/** A code that only says "something about the request" or "something at the provider". */
function isVague({ kind, field }: KindOfFailure, { parameter }: FailureRecord) {
  return kind === 'provider' || (kind === 'param' && !field && !parameter)
}
