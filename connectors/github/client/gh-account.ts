import { blocked } from '#packages/contracts'
import type { ConnectorKit } from '#packages/engine'
import { isLogin } from '../conversations/person.ts'

const WHO_MS = 15_000

/**
 * Throws 403 when gh acts as someone else than the account in hand: it holds several sign-ins, and
 * the person switches between them in a terminal. Goes on when gh doesn’t say.
 */
export async function checkGhAccount(kit: ConnectorKit): Promise<void> {
  const account = kit.which()
  if (!account) return
  const { code, out } = await kit.run('gh', ['api', 'user', '--jq', '.login'], { timeout: WHO_MS })
  const login = out.trim()
  if (code !== 0 || !/^[\w-]+$/.test(login) || isLogin(login, account)) return
  throw blocked(
    `gh is signed in as @${login} now, not as @${account}. Nothing was sent.`,
    'Switch it back with gh auth switch, or connect GitHub again.',
  )
}
