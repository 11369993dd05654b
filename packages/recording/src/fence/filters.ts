import { isRecord, parseJson } from '#packages/contracts'
import type { AllowedAccounts } from '../types/index.ts'
import { isSame } from './accounts.ts'
import { isInOrg } from './gh/item-owners.ts'
import { readIn } from './gh/read.ts'

/** The list of Google sign-ins with the allowed one alone. */
export function filterGogList(out: string, accounts: AllowedAccounts): string {
  const isAllowed = (account: unknown) => isSame(account, accounts.gog)
  if (/^\s*[{[]/.test(out)) {
    const list = parseJson(out)
    return list === undefined ? '' : lineOf(allowedSignIns(list, isAllowed))
  }
  const lines = out.split('\n').filter((line) => {
    const [first = ''] = line.split('\t', 1)
    if (/^[^\s@]+@[^\s@]+$/.test(first)) return isAllowed(first)
    return line.trim() !== '' && !/[^\s@]@[^\s@]+\.[^\s@]/.test(line)
  })
  return lines.map((line) => `${line}\n`).join('')
}

function allowedSignIns(list: unknown, isAllowed: (account: unknown) => boolean): unknown {
  const allowed = (rows: unknown[]) =>
    rows.filter((row) => isRecord(row) && isAllowed(row.email ?? row.account))
  if (Array.isArray(list)) return allowed(list)
  if (!isRecord(list)) return list
  const { accounts, tokens } = list
  return {
    ...list,
    ...(Array.isArray(accounts) && { accounts: allowed(accounts) }),
    ...(Array.isArray(tokens) && { tokens: allowed(tokens) }),
  }
}

interface Filtered {
  out: string
  dropped: number
}

const UNREADABLE: Filtered = { out: '', dropped: -1 }

/**
 * A list or search at GitHub with the organisation’s items alone; undefined for any other call.
 * `dropped` counts the others; it is -1 for an answer that can’t be read.
 */
export function filterGhRead(args: string[], out: string): Filtered | undefined {
  const kind = readIn(args)?.kind
  if (kind !== 'list' && kind !== 'search') return undefined
  if (!out.trim()) return { out, dropped: 0 }
  const answer = parseJson(out)
  return kind === 'list' ? filterList(answer, out) : filterSearch(answer, out)
}

function filterList(answer: unknown, out: string): Filtered {
  if (isRecord(answer)) return isInOrg(answer) ? { out, dropped: 0 } : { out: '', dropped: 1 }
  if (!Array.isArray(answer)) return UNREADABLE
  const items = answer.filter(isInOrg)
  const dropped = answer.length - items.length
  return { out: dropped > 0 ? lineOf(items) : out, dropped }
}

function filterSearch(answer: unknown, out: string): Filtered {
  if (!isRecord(answer) || !Array.isArray(answer.items)) return UNREADABLE
  const items = answer.items.filter(isInOrg)
  const dropped = answer.items.length - items.length
  if (dropped === 0) return { out, dropped }
  return { out: lineOf({ ...answer, items, total_count: items.length }), dropped }
}

function lineOf(value: unknown): string {
  return `${JSON.stringify(value)}\n`
}
