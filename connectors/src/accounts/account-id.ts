import { createHash } from 'node:crypto'
import type { Slot } from '../types.ts'

/** The slot of an account that isn’t known yet. */
export const NEW: Slot = '+'

/** An account’s further key names are these. */
const KEPT = ['client', 'refresh']

/**
 * The id of the account that a text names: an address, a login, a workspace. A name that leaves
 * none of the letters which ids have gets one from its digest, so that two such names stay two
 * accounts. Undefined for a blank text.
 */
export function accountIdOf(text: string | undefined): string | undefined {
  const name = text?.trim().toLowerCase()
  if (!name) return undefined
  const id = name
    .replace(/^@/, '')
    .replace(/\s+/g, '-')
    .replace(/[^a-z0-9._@+-]/g, '')
    .replace(/-+/g, '-')
    .replace(/^[-.]+|[-.]+$/g, '')
  if (!id) return `a-${digestOf(name)}`
  return KEPT.includes(id) ? `${id}-account` : id
}

/**
 * Another id for a name whose own another name has already: of “Acme 東京” and “Acme 大阪” the same
 * letters are left. Undefined when both names are one, but for capitals, blanks and signs.
 */
export function idApart(id: string, name: string, other: string): string | undefined {
  const letters = lettersOf(name)
  return letters === lettersOf(other) ? undefined : `${id}-${digestOf(letters)}`
}

/** Whether an account’s id was made from its name, for want of anything better. */
export function isFromName(id: string, name: string): boolean {
  const plain = accountIdOf(name)
  return id === plain || id === `${plain}-${digestOf(lettersOf(name))}`
}

function lettersOf(name: string) {
  return name.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, '')
}

function digestOf(text: string) {
  return createHash('sha256').update(text).digest('hex').slice(0, 8)
}

/** The slot of a sign-in that may reconnect an account. */
export function slotOf(account: string | undefined): Slot {
  return accountIdOf(account) ?? NEW
}

/** Names an account’s row and its key. */
export function rowId(service: string, account: string) {
  return `${service}:${account}`
}

export function keyName(service: string, account: string) {
  return `${service}.${account}`
}
