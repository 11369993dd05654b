import type { NormaliseOptions } from '../types/index.ts'
import { isPlain } from './canonical.ts'
import { NONCE_FIELD, SECRET_FIELD, SIGN_IN_FIELD } from './field-names.ts'
import { replaceIds } from './ids.ts'
import { ownPaths } from './own-paths.ts'
import { scrubText } from './scrub.ts'
import { setMember } from './set-member.ts'
import { isMs, isSeconds } from './times.ts'

const DAY = '(?:Mon|Tue|Wed|Thu|Fri|Sat|Sun)'
const MONTH = '(?:Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)'

/** Other fonts draw other bytes. */
const PICTURE = /(data:image\/[\w.+-]+;base64,)[\w+/=-]+/g

const LOCAL_URL =
  /https?:\/\/(?:127\.0\.0\.1|localhost|\[::1\]|0\.0\.0\.0)(?::\d+)?(?:\/[^\s'"`<>)]*)?/g

/**
 * A pattern is tried where its mark stands: looking for a word is quicker by far, unless it begins with a
 * blank.
 */
const TIMES: { mark: string; written: RegExp; still: string }[] = [
  {
    mark: ':',
    written: /\d{4}-\d\d-\d\d[T ]\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:?\d\d)?/g,
    still: '<time>',
  },
  {
    // The digits before it may be an escape’s: "%202026-12-02T13%3A25".
    mark: '%3',
    written:
      /(?:(?<!\d)|(?<=%[\da-f]{2}))\d{4}-\d\d-\d\d(?:T|%20|\+)\d\d%3A\d\d(?:%3A\d\d(?:\.\d+)?)?(?:Z|(?:%2B|-)\d\d(?:%3A)?\d\d)?/gi,
    still: '<time>',
  },
  {
    mark: 'GMT',
    written: new RegExp(
      `\\b${DAY} ${MONTH} \\d\\d \\d{4} \\d\\d:\\d\\d:\\d\\d GMT[+-]\\d{4}(?: \\([^)]*\\))?`,
      'g',
    ),
    still: '<time>',
  },
  {
    // What agents are told of the time.
    mark: 'now: ',
    written: new RegExp(`\\bnow: ${DAY} \\d\\d? ${MONTH} \\d{4}, \\d\\d:\\d\\d`, 'g'),
    still: 'now: <time>',
  },
  {
    // How long a run took, before what it cost.
    mark: '(',
    written: /\(\d+\.\d s, (?=(?:about |less than )?\$\d)/g,
    still: '(<n> s, ',
  },
  {
    // How long a job took.
    mark: '·',
    written: / · (?:\d+ h(?: \d+ min)?|\d+(?:\.\d+)? (?:ms|s|min))\b/g,
    still: ' · <took>',
  },
  { mark: 'step', written: /( steps?, )\d+(?:\.\d+)? s\b/g, still: '$1<took>' },
  // The same in the data of a function’s answer.
  { mark: '":', written: /\b((?:secs|ms|took)": )\d+(?:\.\d+)?/g, still: '$1<took>' },
  // Git’s hashes hold the time.
  { mark: 'commit ', written: /\bcommit [\da-f]{7,40}\b/g, still: 'commit <sha>' },
]

/** " · 5 s" */
const SHORTEST_TIME = 6

/** Scrubbed, with placeholders for whatever differs from run to run: times, ids, folders. */
export function stabiliseText(text: string, options: NormaliseOptions): string {
  if (!text) return text
  const withoutPictures = text.includes(';base64,') ? text.replace(PICTURE, '$1<picture>') : text
  let still = scrubText(withoutPictures, options)
  for (const folder of ownPaths(options).temporary) still = withoutFolders(still, folder)
  if (still.includes('://')) still = still.replace(LOCAL_URL, 'http://<local>')
  if (!/\d/.test(still) || still.length < SHORTEST_TIME) return still
  for (const { mark, written, still: placeholder } of TIMES) {
    if (still.includes(mark)) still = still.replace(written, placeholder)
  }
  if (options.ids !== 'keep') {
    still = replaceIds(still, ({ prefix, tail }) => `${prefix}-<t>${tail}`)
  }
  return still.replace(/\b(?:\d{13}|\d{10}(?:\.\d+)?)\b/g, timeWord)
}

function timeWord(digits: string): string {
  const number = Number(digits)
  if (isMs(number)) return '<ms>'
  return isSeconds(number) ? '<s>' : digits
}

/** "/tmp/x-81/a" becomes "<tmp>/<dir>/a". */
function withoutFolders(text: string, temporary: string): string {
  if (!text.includes(temporary)) return text
  const [before = '', ...rest] = text.split(`${temporary}/`)
  return rest.reduce((still, part) => {
    const name = /^[^/\s'"`]+/.exec(part)?.[0]
    return still + (name ? `<tmp>/<dir>${part.slice(name.length)}` : `${temporary}/${part}`)
  }, before)
}

/** At every depth; secret-named members are left out. */
export function stabiliseValue(value: unknown, options: NormaliseOptions): unknown {
  const { mask } = options
  if (typeof value === 'string') return stabiliseText(value, options)
  if (typeof value === 'number') {
    return isMs(value) || isSeconds(value) ? '<time>' : (mask?.swapNumber(value) ?? value)
  }
  if (Array.isArray(value)) return value.map((item) => stabiliseValue(item, options))
  if (!isPlain(value)) return value

  const names = Object.keys(value).sort()
  const still: Record<string, unknown> = {}
  for (const name of names) {
    if (value[name] === undefined || SECRET_FIELD.test(name)) continue
    const member = isNonce(name, names) ? '<nonce>' : stabiliseValue(value[name], options)
    setMember(still, mask?.keepText(name) ?? name, member)
  }
  return still
}

/** Whether it holds another value each time; `names` are all that stand beside it. */
export function isNonce(name: string, names: string[]): boolean {
  if (NONCE_FIELD.test(name)) return true
  return /^state$/i.test(name) && names.some((beside) => SIGN_IN_FIELD.test(beside))
}
