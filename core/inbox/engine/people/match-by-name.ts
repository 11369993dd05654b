import { present } from '#packages/contracts'
import type { MessagePerson } from '#packages/engine'
import { inbox } from '../bound.ts'
import type { InboxItem, InboxSource } from '../types.ts'
import { type FindMember, isNamedById, memberFinder, plain } from './find-member.ts'
import { accountKey, accountName, type KeptAccount, messagesOf } from './kept-account.ts'

/** By account: when its senders were matched, which is done once. */
const MATCHED = 'people.byName'

/**
 * Gives senders who were kept by their name alone their id, where the name means one member of the
 * workspace. Answers, by their id, those of whom the workspace told all there is to know.
 */
export async function matchByName(
  source: InboxSource,
  account: KeptAccount,
): Promise<Map<string, MessagePerson>> {
  const { e, state } = inbox()
  const people = new Map<string, MessagePerson>()
  const matched = () => state.get<Record<string, number>>(MATCHED, {})
  const key = accountKey(account)
  if (matched()[key]) return people

  if (await hasNameless(account)) {
    const find = await memberFinder(source, account)
    if (find) await giveIds(account, find, people)
  }
  if (account.going()) state.set(MATCHED, { ...matched(), [key]: e.store.now() })
  return people
}

async function hasNameless(account: KeptAccount) {
  for await (const item of messagesOf(account)) if (hasNameAlone(item)) return true
  return false
}

function hasNameAlone({ from, bot }: InboxItem) {
  return !bot && !from.id && plain(from.name) !== ''
}

async function giveIds(account: KeptAccount, find: FindMember, found: Map<string, MessagePerson>) {
  const { e, items } = inbox()
  const names = new Set<string>()
  const matched = new Set<string>()
  for await (const { id } of messagesOf(account)) {
    if (!account.going()) return
    const item = items.get(id)
    if (!item || !hasNameAlone(item)) continue
    const name = plain(item.from.name)
    names.add(name)
    const member = find(item.from)
    const from = present({ ...item.from, ...member })
    if (member) {
      matched.add(name)
      if (!isNamedById(item.service)) found.set(member.id, from)
    }
    const own = item.account ?? account.account
    if (member || own !== item.account) items.put(present({ ...item, account: own, from }))
  }
  const name = accountName(account)
  if (names.size) e.log(`people: ${matched.size} of ${names.size} kept senders matched in ${name}`)
}
