import type { ReadProblem, RefusalKind } from '../types/read.ts'

/** The first that fits counts. */
const PROBLEMS: [problem: ReadProblem, message: RegExp][] = [
  ['unsupported', /unsupported url/],
  ['failed', /not a bot/],
  ['private', /private|sign in to confirm your age|log ?in|members-only|authenticat|use --cookies/],
  ['region', /country|geo|region|blocked it in/],
  ['live', /live event|premieres in|is live|live stream/],
]

const REFUSALS: [kind: RefusalKind, message: RegExp][] = [
  [
    'signin',
    /sign in|log ?in|cookies|not a bot|authenticat|private|members|confirm your age|age-restricted/,
  ],
  ['unsupported', /unsupported url/],
  [
    'gone',
    /http error (404|410)|not found|does not exist|doesn['’]t exist|this channel|has been terminated|unavailable/,
  ],
]

/** Why a link couldn’t be read or saved, by the downloader’s message. */
export function problemOf(message: string): ReadProblem {
  return firstFitting(PROBLEMS, message) ?? 'failed'
}

/** The same for followed pages and what they list. */
export function refusalKind(message: string): RefusalKind {
  return firstFitting(REFUSALS, message) ?? 'other'
}

function firstFitting<Kind>(kinds: [Kind, RegExp][], message: string) {
  const text = message.toLowerCase()
  return kinds.find(([, pattern]) => pattern.test(text))?.[0]
}
