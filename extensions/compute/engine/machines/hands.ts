import type { Hand } from '#packages/compute-providers'
import { isRecord, parseJson, TessaryError } from '#packages/contracts'
import { Ids } from '#packages/store'
import { compute } from '../state/compute.ts'

/*
 * A machine’s secrets are in the keychain alone. They go there as base64: the program that a Mac’s
 * keychain is reached through takes neither braces nor quotes.
 */

const TOKEN_BYTES = 24
const KEY_BYTES = 32

/** Makes a machine’s secrets, which every start of it hands over. */
export async function newHand(id: string): Promise<Hand> {
  const hand = { TESSARY_TOKEN: Ids.hex(TOKEN_BYTES), TESSARY_SECRETS_KEY: Ids.hex(KEY_BYTES) }
  const text = Buffer.from(JSON.stringify(hand)).toString('base64')
  await compute().e.keychain.set(accountOf(id), text)
  return hand
}

export async function handOf(id: string): Promise<Hand | undefined> {
  const text = await compute().e.keychain.get(accountOf(id))
  const hand = text ? parseJson(Buffer.from(text, 'base64').toString()) : undefined
  if (!isRecord(hand)) return undefined
  const { TESSARY_TOKEN, TESSARY_SECRETS_KEY } = hand
  if (typeof TESSARY_TOKEN !== 'string' || typeof TESSARY_SECRETS_KEY !== 'string') return undefined
  return { TESSARY_TOKEN, TESSARY_SECRETS_KEY }
}

/** Without them its engine would make a token that nobody knows. */
export async function needHand(id: string): Promise<Hand> {
  const hand = await handOf(id)
  if (hand) return hand
  const { name = 'That machine' } = compute().machines.get(id) ?? {}
  throw new TessaryError(`${name}’s token isn’t kept on this computer.`, { status: 409 })
}

export async function forgetHand(id: string): Promise<void> {
  await compute().e.keychain.remove(accountOf(id))
}

function accountOf(id: string) {
  return `machine.${id}`
}
