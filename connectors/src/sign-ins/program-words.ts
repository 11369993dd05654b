import { isRecord } from '#packages/contracts'
import type { GogAccount } from '../types.ts'

/* What the programs that hold sign-ins print, as gog 0.x and gh 2.x do. */

/** The Google program’s plain list: one account a line, its fields between tabs. */
export function accountsOf(text: string): GogAccount[] {
  return text.split(/\r?\n/).flatMap((line) => {
    const [email = '', client = '', services = '', at = ''] = line
      .split('\t')
      .map((field) => field.trim())
    if (!/^[^\s@]+@[^\s@]+$/.test(email)) return []
    return { email, client, services: services ? services.split(',') : [], at }
  })
}

/** The Google program’s accounts from its checked list, as JSON; empty when it is none. */
export function checkedOf(text: string): { email: string; valid?: boolean; error?: string }[] {
  try {
    const { accounts } = JSON.parse(text)
    return accounts.filter((one: unknown) => isRecord(one) && typeof one.email === 'string')
  } catch {
    return []
  }
}

/** The page that it wants opened for its sign-in. */
export function signInLinkOf(line: string): string | undefined {
  return /https:\/\/accounts\.google\.com\/\S*/.exec(line)?.[0]
}

/** Why its sign-in failed, from all that it printed. */
export function signInFailed(text: string, address: string): string {
  const other = /authorized as (\S+), expected/i.exec(text)?.[1]
  if (other) return `You signed in as ${other} in the browser, not as ${address}.`
  const reason = REASONS.find(([pattern]) => pattern.test(text))
  return reason?.[1] ?? 'gog didn’t finish the sign-in.'
}

/** The first that matches counts. */
const REASONS: [RegExp, string][] = [
  [
    /canceled|cancelled|deadline exceeded|timed out|timeout/i,
    'The sign-in wasn’t finished in the browser.',
  ],
  [/access_denied/i, 'Google said no in the browser.'],
  [
    /credentials|client_secret|no oauth client/i,
    'gog has no Google sign-in client yet. Connect Google again to set it up.',
  ],
  [
    /keychain|keyring/i,
    'gog couldn’t keep the sign-in. Allow it when your computer asks, then sign in again.',
  ],
]

const UNREACHABLE = [
  'dial tcp',
  'no such host',
  'network is unreachable',
  'ENETUNREACH',
  'connection refused',
  'i/o timeout',
  'deadline exceeded',
  'timeout',
  'EAI_AGAIN',
  'ENOTFOUND',
  'ECONNRESET',
  'offline',
].map((words) => words.toLowerCase())

/** Whether a program’s words say that it couldn’t reach its service. */
export function unreachable(text: string): boolean {
  const lower = text.toLowerCase()
  return UNREACHABLE.some((words) => lower.includes(words))
}
