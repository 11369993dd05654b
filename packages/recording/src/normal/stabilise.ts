import type { NormaliseOptions } from '../types/index.ts'
import { isPlain } from './canonical.ts'
import { NONCE_FIELD, SECRET_FIELD } from './field-names.ts'
import { replaceIds } from './ids.ts'
import { ownPaths } from './own-paths.ts'
import { scrubText } from './scrub.ts'
import { isMs, isSeconds } from './times.ts'

const DAY = '(?:Mon|Tue|Wed|Thu|Fri|Sat|Sun)'
const MONTH = '(?:Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)'

/** Other fonts draw other bytes. */
const PICTURE = /(data:image\/[\w.+-]+;base64,)[\w+/=-]+/g

const LOCAL_URL =
  /https?:\/\/(?:127\.0\.0\.1|localhost|\[::1\]|0\.0\.0\.0)(?::\d+)?(?:\/[^\s'"`<>)]*)?/g

/** In this order: what an earlier one leaves, a later one may match. */
const TIMES: [written: RegExp, still: string][] = [
  [/\d{4}-\d\d-\d\d[T ]\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:?\d\d)?/g, '<time>'],
  // The digits before it may be an escape’s: "%202026-12-02T13%3A25".
  [
    /(?:(?<!\d)|(?<=%[\da-f]{2}))\d{4}-\d\d-\d\d(?:T|%20|\+)\d\d%3A\d\d(?:%3A\d\d(?:\.\d+)?)?(?:Z|(?:%2B|-)\d\d(?:%3A)?\d\d)?/gi,
    '<time>',
  ],
  [
    new RegExp(
      `\\b${DAY} ${MONTH} \\d\\d \\d{4} \\d\\d:\\d\\d:\\d\\d GMT[+-]\\d{4}(?: \\([^)]*\\))?`,
      'g',
    ),
    '<time>',
  ],
  // What agents are told of the time.
  [new RegExp(`\\bnow: ${DAY} \\d\\d? ${MONTH} \\d{4}, \\d\\d:\\d\\d`, 'g'), 'now: <time>'],
  // How long a run took, before what it cost.
  [/\(\d+\.\d s, (?=(?:about |less than )?\$\d)/g, '(<n> s, '],
  // How long a job or a turn took.
  [/( · |\bsteps?, )(?:\d+ h(?: \d+ min)?|\d+(?:\.\d)? (?:ms|s|min))\b/g, '$1<took>'],
  // Git’s hashes hold the time.
  [/\bcommit [\da-f]{7,40}\b/g, 'commit <sha>'],
]

/** Scrubbed, with placeholders for whatever differs from run to run: times, ids, folders. */
export function stabiliseText(text: string, options: NormaliseOptions): string {
  if (!text) return text
  let still = scrubText(text.replace(PICTURE, '$1<picture>'), options)
  for (const folder of ownPaths(options).temporary) still = withoutFolders(still, folder)
  still = still.replace(LOCAL_URL, 'http://<local>')
  if (!/\d/.test(still)) return still
  for (const [written, placeholder] of TIMES) still = still.replace(written, placeholder)
  if (options.ids !== 'keep') {
    still = replaceIds(still, ({ prefix, tail }) => `${prefix}-<t>${tail}`)
  }
  return still
    .replace(/\b\d{13}\b/g, (digits) => (isMs(Number(digits)) ? '<ms>' : digits))
    .replace(/\b\d{10}(?:\.\d+)?\b/g, (digits) => (isSeconds(Number(digits)) ? '<s>' : digits))
}

/** "/tmp/x-81/a" becomes "<tmp>/<dir>/a". */
function withoutFolders(text: string, temporary: string): string {
  const [before = '', ...rest] = text.split(`${temporary}/`)
  if (!rest.length) return text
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
  const signsIn = namesSignIn(names)
  return Object.fromEntries(
    names
      .filter((name) => value[name] !== undefined && !SECRET_FIELD.test(name))
      .map((name) => [
        mask?.keepText(name) ?? name,
        isNonce(name, signsIn) ? '<nonce>' : stabiliseValue(value[name], options),
      ]),
  )
}

/** Whether these are the fields of a sign-in, whose `state` is another one each time. */
export function namesSignIn(names: string[]): boolean {
  return names.some((name) => /^(?:code[-_]challenge|redirect[-_]uri)$/i.test(name))
}

export function isNonce(name: string, signsIn: boolean): boolean {
  return NONCE_FIELD.test(name) || (signsIn && /^state$/i.test(name))
}
