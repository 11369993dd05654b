import { isRecord, line, present } from '#packages/contracts'
import type { HeldAct } from '#packages/programs'
import type { WouldLine } from '../types.ts'

const MOST_LINES = 10
const MOST_FIELDS = 4
const MOST_VALUE = 120

/** The functions that send somebody a notice. */
const NOTICES = ['tessary.send_notice']

/** What a function does, by its name: "make an issue", with `s` "makes an issue". */
export function actOf(name: string, s = false): string {
  const [verb = '', ...rest] = name.slice(name.indexOf('.') + 1).split('_')
  const does = s ? `${verb}${/(s|sh|ch|x)$/.test(verb) ? 'es' : 's'}` : verb
  const what = rest.join(' ')
  if (!what) return does
  if (what.endsWith('s')) return `${does} ${what}`
  return `${does} ${/^[aeiou]/i.test(what) ? 'an' : 'a'} ${what}`
}

/** The calls that a try held back, the first ones. */
export function wouldOf(held: HeldAct[]): WouldLine[] {
  return held
    .flatMap(({ kind, function: name, args = {} }) =>
      kind === 'call' && name ? wouldLine(name, args) : [],
    )
    .slice(0, MOST_LINES)
}

function wouldLine(name: string, args: Record<string, unknown>): WouldLine {
  const { title, text, to } = args
  if (NOTICES.includes(name) && typeof title === 'string' && typeof text === 'string') {
    const place = typeof to === 'string' && to ? to : 'its chat'
    return {
      function: name,
      words: `Would send to ${place}: a notice ${said(title)}`,
      to: place,
      notice: present({ title, text, press: pressIn(args.press) }),
    }
  }
  const fields = Object.entries(args)
    .filter(([field, value]) => field !== 'account' && isPlain(value))
    .slice(0, MOST_FIELDS)
    .map(([field, value]) => `${field} ${said(value)}`)
  return { function: name, words: [`Would ${actOf(name)}`, ...fields].join(' · ') }
}

function pressIn(press: unknown): { label: string; link: string } | undefined {
  if (!isRecord(press)) return undefined
  const { label, link } = press
  return typeof label === 'string' && typeof link === 'string' ? { label, link } : undefined
}

function isPlain(value: unknown): boolean {
  return ['string', 'number', 'boolean'].includes(typeof value)
}

function said(value: unknown): string {
  return typeof value === 'string' ? `“${line(value, MOST_VALUE)}”` : String(value)
}
