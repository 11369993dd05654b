import { blocked, TessaryError } from '#packages/contracts'
import { type ConnectorKit, offline, type ProgramResult } from '#packages/engine'

const DETAIL_LETTERS = 400

/** What Google’s access and refresh tokens begin with. */
const TOKENS = /(ya29\.|1\/\/)[\w.-]+/g

const SIGNED_OUT =
  /No auth for|invalid_grant|token expired|token has been expired|token revoked|token has been revoked|refresh token/i
const SCOPE = /ACCESS_TOKEN_SCOPE_INSUFFICIENT|insufficientPermissions/i
const NOT_FOUND = /\b404\b|notFound|not found/i

/** A failed run of gog as the person reads it. The first that fits wins, so the order counts. */
export function gogFailed(
  kit: Pick<ConnectorKit, 'name' | 'stopped'>,
  account: string,
  { code, out, err }: ProgramResult,
  what = 'That',
): TessaryError {
  const output = `${err}\n${out}`.trim()
  const detail = withoutTokens(output).slice(0, DETAIL_LETTERS)
  const reconnect = `Press Reconnect on ${account} in Settings › Accounts`

  if (code === 127) {
    return new TessaryError('gog isn’t on this computer any more.', {
      fix: 'Install gog in the Lab: open the Terminal’s settings, find gog under Programs, and press Install. Or reconnect Google with your own client.',
      detail,
      status: 403,
    })
  }
  if (code === 4 || SIGNED_OUT.test(output)) {
    kit.stopped()
    return blocked(
      `Google stopped taking gog’s sign-in for ${account}.`,
      `${reconnect}. Google opens in your browser: press Allow there.`,
    )
  }
  const off = apiThatIsOff(output)
  if (off) {
    return blocked(
      `The ${off.name} API isn’t turned on in the Google Cloud project gog signs in with.`,
      `Turn it on ${off.link ? `at ${off.link}` : 'in the Google Cloud console'}, then ask again.`,
    )
  }
  if (SCOPE.test(output) || lacksScope(output.toLowerCase())) {
    return blocked(
      `gog’s sign-in for ${account} isn’t allowed to do that.`,
      `${reconnect} and allow everything Google asks, then ask again.`,
    )
  }
  if (code === 5 || NOT_FOUND.test(output)) {
    return new TessaryError(`${what} isn’t on Google, or ${account} can’t see it.`, {
      fix: `Check the link, and that ${account} is the account that can see it.`,
      detail,
      status: 404,
    })
  }
  if (code === 6) return blocked('Google didn’t allow that.', `Check that ${account} may see it.`)
  if (code === 7) {
    return new TessaryError('Google asked us to slow down.', {
      fix: 'Ask again in a minute.',
      detail,
      status: 429,
    })
  }
  return offline(kit, detail)
}

export function withoutTokens(said: string): string {
  return said.replace(TOKENS, '$1…')
}

function lacksScope(said: string) {
  const at = said.indexOf('insufficient')
  return at >= 0 && said.includes('scope', at)
}

/** How far around its words an API’s name and the link to it are looked for. */
const NAME_LETTERS = 100
const LINK_LETTERS = 1_000

/** The API that the project behind gog’s sign-in hasn’t turned on, and where that is done. */
function apiThatIsOff(said: string): { name: string; link?: string } | undefined {
  const phrases = / API (?:(is not enabled)|has not been used|is disabled)/gi
  for (const { 0: words, 1: isNotEnabled, index } of said.matchAll(phrases)) {
    const before = said.slice(Math.max(0, index - NAME_LETTERS), index)
    const name = /[\w ]+$/.exec(before)?.[0].trim()
    if (!name) continue
    const end = index + words.length
    const after = said.slice(end, end + LINK_LETTERS)
    const [, link] =
      (isNotEnabled
        ? /^.*?\s*Enable it at: (\S+)/i.exec(after)
        : /^.*?(https:\/\/console\.\S+)/i.exec(after)) ?? []
    if (link) return { name, link: link.replace(/[.)]+$/, '') }
    if (!isNotEnabled) return { name }
  }
  return undefined
}
