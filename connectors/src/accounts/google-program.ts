import type { AccountRow, ConnectCore, SignIns } from '../types.ts'

const GOOGLE = 'google'

/**
 * Takes on the Google account that the Google program is signed in to, and marks those that it
 * has lost. A program that gives no answer changes nothing.
 */
export async function adoptGoogle(core: ConnectCore, signIns: SignIns, { fresh = false } = {}) {
  const { accounts, catalogue, pending } = core
  const way = catalogue.waysOf(GOOGLE).find(({ action }) => action === 'gog')
  if (!way || !isOpen()) return
  const answer = await signIns.gogNow(fresh)
  if (answer.state === 'no_answer' || !isOpen()) return

  const rows = accounts.rows(GOOGLE)
  if (!rows.length && answer.state === 'ready') {
    return signIns.viaGog(GOOGLE, way, undefined, { fresh: false, signIn: false })
  }
  const signedIn = answer.accounts.map(({ email }) => email)
  const lost = rows.filter(
    (row) => isThroughIt(row) && !row.failed && !signedIn.includes(row.tool ?? ''),
  )
  for (const row of lost) accounts.update(row, { failed: true })
  if (lost.length) core.changed()

  /** Whether nothing speaks against it: another way, a sign-in under way, the person’s own choice. */
  function isOpen() {
    if (pending.of(GOOGLE).length) return false
    const rows = accounts.rows(GOOGLE)
    if (rows.length) return rows.some(isThroughIt)
    const own = accounts.own(GOOGLE)
    return !own?.off && own?.state !== 'not_now'
  }

  function isThroughIt(row: AccountRow) {
    return row.via === 'cli' && row.way === way?.id
  }
}
