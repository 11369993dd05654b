import { SealedElsewhere } from '#packages/store'
import { checkedOf, unreachable } from '../sign-ins/program-words.ts'
import type { AccountRow, ConnectCode, ConnectCore, SignIns } from '../types.ts'
import { endsSoon } from './current-keys.ts'
import { environmentCredentials } from './environment-keys.ts'
import { firstCall } from './first-call.ts'
import { lostKeyWords } from './lost-keys.ts'

/** The key of one that is `elsewhere` was sealed on another computer. */
type Look = 'ok' | 'needs' | 'elsewhere' | 'unreachable' | 'skip'

/** The Google program’s accounts; undefined when it gave no answer. */
type Checked = ReturnType<typeof checkedOf> | undefined

const CANT_START = 127
const GOG_MS = 30_000
const GH_MS = 10_000

/** Looks whether the connected accounts still work, at all of them at the same time. */
export async function lookAgain(core: ConnectCore, signIns: SignIns, keyOf: ConnectCode['keyOf']) {
  const { e, accounts, catalogue, pending, env } = core

  const rows = accounts.rows().filter((row) => !pending.at(row.connector, row.account))
  const checked = rows.some((row) => actionOf(row) === 'gog') ? await askGog() : undefined
  const changes = await Promise.all(
    rows.map(async (row) => noteLook(row, await lookSafely(row, checked))),
  )
  if (changes.some(Boolean)) core.changed()

  async function lookSafely(row: AccountRow, checked: Checked): Promise<Look> {
    try {
      return await lookAt(row, checked)
    } catch (error) {
      if (error instanceof SealedElsewhere) return 'elsewhere'
      e.log(`services: looking at ${row.id} failed`, error)
      return 'unreachable'
    }
  }

  /** Whether it changed what is known of the account. */
  function noteLook(looked: AccountRow, look: Look) {
    const row = accounts.row(looked.connector, looked.account)
    // What was written since is newer than this look.
    if (!row || look === 'skip' || row.at !== looked.at) return false
    const failed = look === 'unreachable' ? Boolean(row.failed) : look !== 'ok'
    const isUnreachable = look === 'unreachable'
    if (failed === Boolean(row.failed) && isUnreachable === Boolean(row.unreachable)) return false
    accounts.update(row, {
      failed: failed || undefined,
      unreachable: isUnreachable || undefined,
      said: look === 'elsewhere' ? lostKeyWords(row) : failed ? row.said : undefined,
    })
    return true
  }

  async function lookAt(row: AccountRow, checked: Checked): Promise<Look> {
    const { connector: service, via } = row
    if (via === 'session') return 'skip'
    if (actionOf(row) === 'gog') return lookInGog(row, checked)
    if (via === 'cli') return askGh()
    if (!catalogue.canCheck(service)) return 'skip'
    if (via !== 'env' && endsSoon(row, e.store.now())) {
      return (await keyOf(service, row.account)) ? 'ok' : 'needs'
    }

    const key =
      via === 'env'
        ? environmentCredentials(catalogue.waysOf(service), env)
        : (await accounts.keysOf(row)).key
    if (!key) return 'needs'
    const guard = firstCall({ f: core.fetch, sql: core.sql })
    const { ok, error } = await catalogue.check(service, key, { ...guard, now: e.store.now() })
    if (ok) return 'ok'
    if (error === 'wrong_key') return 'needs'
    return guard.answered() ? 'ok' : 'unreachable'
  }

  function actionOf({ connector, way }: Pick<AccountRow, 'connector' | 'way'>) {
    return way ? catalogue.wayOf(connector, way)?.action : undefined
  }

  function lookInGog({ tool, account }: AccountRow, checked: Checked): Look {
    if (!checked) return 'unreachable'
    const address = (tool ?? account).toLowerCase()
    const checkedAccount = checked.find(({ email }) => email.toLowerCase() === address)
    if (!checkedAccount) return 'needs'
    if (checkedAccount.valid !== false) return 'ok'
    return unreachable(checkedAccount.error ?? '') ? 'unreachable' : 'needs'
  }

  async function askGog(): Promise<Checked> {
    const path = signIns.gogPath()
    if (!path) return []
    const args = ['auth', 'list', '--check', '--json', '--no-input']
    const { code, out } = await core.exec(path, args, { timeout: GOG_MS })
    if (code === CANT_START) return []
    return code === 0 ? checkedOf(out) : undefined
  }

  async function askGh(): Promise<Look> {
    const args = ['auth', 'status', '--hostname', 'github.com']
    const { code, out, err } = await core.exec('gh', args, { timeout: GH_MS })
    if (code === 0) return 'ok'
    if (code === CANT_START) return 'needs'
    const output = `${out}\n${err}`
    // Ended by its time limit, it says nothing at all.
    return !output.trim() || unreachable(output) ? 'unreachable' : 'needs'
  }
}
