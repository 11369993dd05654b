import { inTurn, present } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import { whichAccount } from '#packages/functions'
import type { KeyStore } from '#packages/models'
import { connectorsStorage } from '../storage.ts'
import type { AccountRow, Accounts, ConnectCore } from '../types.ts'
import { accountIdOf, idApart, isFromName, keyName, NEW, rowId } from './account-id.ts'
import { accountKeys, isSameKey } from './account-keys.ts'
import { convertRowsFromBefore } from './from-before.ts'

/**
 * The connected accounts: their rows in the store, their keys in the device’s keychain. All that
 * changes keys takes turns, and a read waits for the turns before it, so that nobody finds a key
 * half moved.
 */
export function accounts(
  e: Engine,
  vault: KeyStore,
  background: ConnectCore['background'],
): Accounts {
  const table = e.store.open(connectorsStorage).data.connectors_services
  const { now } = e.store
  const keys = accountKeys(vault)
  const turn = inTurn()
  const turnsBefore = () => turn(async () => {})

  convertRowsFromBefore(table, now())
  // A sign-in that failed before this start is forgotten.
  for (const row of table.all("state <> 'connected'")) {
    if (row.failed) table.put(present({ ...row, failed: undefined, said: undefined }))
  }
  background(moveKeys(), { start: true })

  const all: Accounts = {
    rows(service) {
      const connected = service
        ? table.all("state = 'connected' and connector = ?", [service])
        : table.all("state = 'connected'")
      return connected as AccountRow[]
    },

    row(service, account) {
      const row = table.get(rowId(service, account))
      return row?.state === 'connected' ? row : undefined
    },

    one(service, account) {
      if (account !== undefined) return all.row(service, account)
      const rows = all.rows(service)
      if (rows.length > 1) {
        throw whichAccount(
          service,
          rows.map((row) => row.account),
        )
      }
      return rows[0]
    },

    own(service) {
      const row = table.get(service)
      return row?.state === 'connected' ? undefined : (row ?? undefined)
    },

    putOwn(service, row) {
      table.put(present({ id: service, connector: service, ...row, at: now() }))
    },

    accountFor(service, slot, { account, who }) {
      const id = accountIdOf(account) ?? idOfName(service, slot, who)
      if (!id) return slot === NEW ? service : slot
      const existing = all.row(service, id)
      // Two accounts with addresses of their own may belong to people of one name.
      const same =
        who &&
        !existing &&
        all.rows(service).find((row) => row.who === who && isFromName(row.account, who))
      if (same) rename(same, id)
      return id
    },

    putAccount(service, account, row) {
      const id = rowId(service, account)
      const before = all.row(service, account)
      const at = now()
      const lasting = { since: before?.since ?? at, moving: before?.moving }
      const identity = { id, connector: service, account, state: 'connected' } as const
      const written: AccountRow = present({ ...row, ...identity, ...lasting, at })
      table.batch(() => {
        table.put(written)
        table.del(service)
      })
      return written
    },

    update(row, change) {
      const before = all.row(row.connector, row.account)
      if (!before) return undefined
      return table.put(present({ ...before, ...change, at: now() })) as AccountRow
    },

    drop: (row) => table.del(row.id),

    forget: (row) =>
      turn(async () => {
        for (const name of namesOf(row)) await removeKeys(name)
        all.drop(row)
      }),

    keepKeys: (service, account, kept, write) =>
      turn(async () => {
        const name = keyName(service, account)
        const putBack = await keys.saved(name)
        let written = false
        try {
          await keys.keep(name, kept)
          written = write()
        } finally {
          if (!written) await putBack().catch((error) => e.log(notForgotten(name), error))
        }
        return written
      }),

    replaceKeys: (row, old, kept) =>
      turn(async () => {
        const { key } = await read(row)
        if (!all.row(row.connector, row.account) || !isSameKey(key, old)) return false
        await keys.keep(keyName(row.connector, row.account), kept)
        return true
      }),

    async keysOf(row) {
      await turnsBefore()
      return read(row)
    },

    keepClient: (service, client) => turn(() => keys.keepClient(service, client)),
    forgetClient: (service) => turn(() => keys.removeClient(service)),
    async clientKept(service) {
      await turnsBefore()
      return keys.clientOf(service)
    },

    clear: () => table.clear(),
  }
  return all

  /** An account that is connected again keeps its id, whatever it is called by now. */
  function idOfName(service: string, slot: string, who = '') {
    const id = accountIdOf(who)
    const other = id && id !== slot && all.row(service, id)?.who
    return (other && idApart(id, who, other)) || id
  }

  /** Until keys have moved, what isn’t under the new name stands under the old one. */
  async function read(row: AccountRow) {
    const [name = '', old] = namesOf(row)
    const own = present(await keys.of(name))
    return old ? { ...(await keys.of(old)), ...own } : own
  }

  function rename(row: AccountRow, account: string) {
    const moving = row.moving ?? keyName(row.connector, row.account)
    table.batch(() => {
      table.del(row.id)
      table.put({ ...row, id: rowId(row.connector, account), account, moving, at: now() })
    })
    background(moveKeys())
  }

  function moveKeys() {
    return turn(async () => {
      for (const row of all.rows()) {
        if (row.moving) await moveKeysOf(row, row.moving)
      }
    })
  }

  async function moveKeysOf(row: AccountRow, from: string) {
    const { connector: service, account } = row
    const to = keyName(service, account)
    try {
      await keys.copy(from, to)
    } catch (error) {
      const why = `services: the Keychain didn’t move the ${service} key yet; it is read where it was`
      return e.log(why, error)
    }
    // Under another id by now, it has a turn of its own, which finds the keys where they were.
    const isSame = all.row(service, account)?.moving === from
    if (isSame) all.update(row, { moving: undefined })
    await removeKeys(isSame ? from : to)
  }

  /** The account does without them either way. */
  async function removeKeys(name: string) {
    try {
      await keys.remove(name)
    } catch (error) {
      e.log(notForgotten(name), error)
    }
  }
}

function notForgotten(name: string) {
  return `services: the Keychain didn’t forget ${name}`
}

function namesOf({ connector, account, moving }: Parameters<Accounts['forget']>[0]) {
  const name = keyName(connector, account)
  return moving ? [name, moving] : [name]
}
