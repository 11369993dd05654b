import { present, problemOf } from '#packages/contracts'
import type { MessagePerson } from '#packages/engine'
import { inbox } from '../bound.ts'
import { keptItem } from '../items/kept-item.ts'
import { BEHIND_RULE, PEOPLE_MOST } from '../shared.ts'
import type { InboxItem, InboxSource } from '../types.ts'
import { accountKey, accountName, type KeptAccount, messagesOf } from './kept-account.ts'
import { seenPerson } from './seen-person.ts'

/** By account: the rule by which all its items were last asked about. */
const BEHIND = 'people.behind'

/** One way through the messages of an account. */
interface Pass {
  /** Whether the item is to be asked about. */
  asks(item: InboxItem): boolean
  /** The person in that account, when it is asked whether they are behind the items. */
  you?: MessagePerson
  /** What is asked can’t be yet. */
  mustWait?: boolean
  /** Whether an answer that names these is kept. */
  keeps(people: MessagePerson[]): boolean
  /** For the log. */
  unsaid(name: string): string
  shown: string
}

/**
 * Has the service say who is behind the messages that were kept before it said so by itself. A way
 * that was cut short begins again at the next start; one that ended isn’t gone again.
 */
export async function askBehind(source: InboxSource, account: KeptAccount): Promise<void> {
  const { e, state } = inbox()
  const rules = () => state.get<Record<string, { v: number; at: number }>>(BEHIND, {})
  const key = accountKey(account)
  const rule = rules()[key]?.v ?? 0
  if (!source.behind || rule >= BEHIND_RULE) return
  const pass = rule > 0 ? forYou(account, rule) : forAll()
  if (!(await askEach(source, account, pass))) return
  state.set(BEHIND, { ...rules(), [key]: { v: BEHIND_RULE, at: e.store.now() } })
}

function forAll(): Pass {
  return {
    asks: ({ people }) => people === undefined,
    keeps: () => true,
    unsaid: (name) =>
      `people: who is behind the items kept in ${name} wasn’t said; the rest wait for the next start`,
    shown: 'now show who is behind them',
  }
}

/** Older rules left the person out of some items that others are behind too, or nobody is. */
function forYou({ service, account = '' }: KeptAccount, rule: number): Pass {
  const owner = inbox()
    .e.people.list()
    .find((person) => person.owner && person.service === service && person.account === account)
  const you = owner && {
    id: owner.id,
    name: owner.name,
    handle: owner.handle,
    pic: owner.link,
  }
  const hasYou = (people: MessagePerson[]) =>
    people.some(({ id }) => id !== undefined && id.toLowerCase() === you?.id.toLowerCase())
  return {
    asks: ({ people }) => people !== undefined && rule < (people.length ? 2 : 3) && !hasYou(people),
    you,
    mustWait: !you,
    keeps: hasYou,
    unsaid: (name) =>
      `people: whether you are behind the items kept in ${name} wasn’t said; the rest wait for the next start`,
    shown: 'now show you behind them',
  }
}

/** False when it was cut short. */
async function askEach(source: InboxSource, account: KeptAccount, pass: Pass): Promise<boolean> {
  const { e, closed, items } = inbox()
  const name = accountName(account)
  let askedCount = 0
  let shownCount = 0
  for await (const { id } of messagesOf(account)) {
    const item = items.get(id)
    if (!item || item.bot || item.mine || !pass.asks(item)) continue
    if (pass.mustWait || !account.going()) return false

    let answer: Awaited<ReturnType<NonNullable<InboxSource['behind']>>>
    try {
      const question = present({ ...keptItem(item), you: pass.you })
      answer = await source.behind?.(account.service, account.account, question)
    } catch (error) {
      closed.throwIfAborted()
      e.log(pass.unsaid(name), problemOf(error).line)
      return false
    }
    if (!account.going()) return false
    if (answer === undefined) return true

    askedCount++
    const people = (answer?.people ?? []).slice(0, PEOPLE_MOST)
    const current = items.get(id)
    if (!current || !pass.asks(current) || !pass.keeps(people)) continue
    const from = answer?.from?.id ? answer.from : current.from
    seenPerson(items.put({ ...current, from, people }))
    if (people.length) shownCount++
  }
  if (askedCount)
    e.log(`people: ${shownCount} of ${askedCount} kept items of ${name} ${pass.shown}`)
  return true
}
