import { present } from '#packages/contracts'
import type {
  AccountEntry,
  AccountRow,
  ConnectCore,
  PendingSignIn,
  ServiceDef,
  ServiceEntry,
} from '../types.ts'

/** How long a sign-in may stay open, in milliseconds. */
const GIVES_UP = 15 * 60_000

/** Every known service as Settings lists it. */
export function serviceList(core: ConnectCore): ServiceEntry[] {
  const { pending, catalogue } = core
  const now = core.e.store.now()
  for (const signIn of pending.of()) {
    const isOurs = signIn.how === 'token' || signIn.how === 'qr'
    if (!isOurs && now - signIn.since > GIVES_UP) pending.stop(signIn)
  }
  return catalogue.list().map((service) => entryOf(core, service))
}

export function accountEntry(row: AccountRow): AccountEntry {
  const { account, who = account, via, way, seen, failed, unreachable, said, since } = row
  return present({
    id: account,
    who,
    way: via === 'env' ? 'env' : way,
    seen,
    failed: failed || undefined,
    unreachable: (!failed && unreachable) || undefined,
    said: failed ? said : undefined,
    since,
  })
}

function entryOf(core: ConnectCore, { spaces: _, ...service }: ServiceDef): ServiceEntry {
  const { accounts, catalogue, pending } = core
  const rows = accounts.rows(service.id).map(accountEntry)
  const [first] = rows
  const own = accounts.own(service.id)
  const signIn = newest(pending.of(service.id))
  const state = signIn ? 'waiting' : first ? 'connected' : (own?.state ?? 'not_connected')

  return present({
    ...service,
    state,
    accounts: rows,
    who: first?.who,
    seen: first?.seen,
    way: signIn?.way ?? first?.way,
    code: signIn?.code,
    url: signIn?.url,
    qr: signIn?.qr,
    failed: own?.failed || rows.some(({ failed }) => failed) || undefined,
    unfinished: own?.failed || undefined,
    said: own?.failed ? own.said : undefined,
    again: rows.find(({ id }) => id === signIn?.slot)?.id,
    notYet: state === 'connected' ? undefined : catalogue.notYetOf(service.id),
  })
}

function newest(signIns: PendingSignIn[]) {
  return signIns.toSorted((a, b) => b.since - a.since)[0]
}
