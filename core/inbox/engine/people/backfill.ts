import { messageOf, problemOf } from '#packages/contracts'
import { type Backfill, type MessagePerson, perEngine } from '#packages/engine'
import { inbox } from '../bound.ts'
import { accountsOf } from '../looks/fetch-new.ts'
import { afterEachLook } from '../looks/one-look.ts'
import { connectorOf } from '../shared.ts'
import { source } from '../sources/source.ts'
import type { InboxSource } from '../types.ts'
import { askBehind } from './ask-behind.ts'
import { accountKey, accountName, type KeptAccount } from './kept-account.ts'
import { matchByName } from './match-by-name.ts'
import { sendersOf } from './senders-of.ts'

/** The accounts whose senders the registry was handed since the engine started. */
const handed = perEngine(() => new Set<string>())

/**
 * Hands the senders of kept messages to the people registry, in the background: those of each
 * account once, soon after the start or after it was connected. In a flow it is done after each
 * look and waited for, so that a replay asks the same at the same time.
 */
export function startBackfill(): void {
  const { e } = inbox()
  if (e.flow) {
    afterEachLook(async () => {
      await handLogged()
      await e.people.settle()
    })
    return
  }

  let waits = false
  function handSoon() {
    if (waits) return
    waits = true
    e.after(0, 'inbox: handing kept senders to people', () => {
      waits = false
      return handLogged()
    })
  }
  handSoon()
  const stop = e.events.subscribe(({ events }) => {
    if (events.some((event) => event.kind === 'app' && event.app === 'services')) handSoon()
  })
  e.onClose(stop)
}

async function handLogged() {
  const { e, closed } = inbox()
  try {
    await handAccounts()
  } catch (error) {
    if (closed.aborted) return
    e.log('inbox: the senders kept before weren’t handed to people', messageOf(error))
  }
}

async function handAccounts() {
  const { e } = inbox()
  const from = source()
  if (!from.person) return
  // A flow hands them all after each look: the registry knows whom it needn’t ask about.
  const before = e.flow ? new Set<string>() : handed()
  const connected = await accountsIn(from)
  const keys = new Set(connected.map(accountKey))
  for (const account of connected) {
    const key = accountKey(account)
    if (before.has(key)) continue
    before.add(key)
    void e.people.backfill(backfillOf(from, account))
  }
  // One that is connected again is handed again.
  for (const key of before) if (!keys.has(key)) before.delete(key)
}

/** Every connected account, in an order that doesn’t depend on when it was connected. */
async function accountsIn(from: InboxSource): Promise<Omit<KeptAccount, 'going'>[]> {
  const all: Omit<KeptAccount, 'going'>[] = []
  for (const service of [...(await from.connected())].sort()) {
    try {
      const accounts = await accountsOf(from, service)
      const sole = accounts.length === 1
      all.push(...accounts.sort().map((account) => ({ service, account, sole })))
    } catch {
      inbox().closed.throwIfAborted()
      // The next look says why its accounts can’t be listed.
    }
  }
  return all
}

function backfillOf(from: InboxSource, account: Omit<KeptAccount, 'going'>): Backfill {
  const { service, account: id } = account
  let matched = new Map<string, MessagePerson>()

  async function senders(going: () => boolean) {
    const { e, closed } = inbox()
    const keptAccount: KeptAccount = { ...account, going }
    try {
      matched = await matchByName(from, keptAccount)
    } catch (error) {
      closed.throwIfAborted()
      const line = `people: the senders kept in ${accountName(account)} weren’t matched by name; the next start tries again`
      e.log(line, problemOf(error).line)
    }
    if (going()) await askBehind(from, keptAccount)
    return going() ? sendersOf(keptAccount) : []
  }

  return {
    service,
    connector: connectorOf(service),
    account: id,
    senders,
    ask: async (person) => matched.get(person) ?? (await from.person?.(service, id, person)),
    owner: from.owner && (async () => from.owner?.(service, id)),
  }
}
