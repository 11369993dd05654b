import { blocked, missing, TessaryError } from '#packages/contracts'
import {
  answer,
  type ConnectorKit,
  notConnected,
  offline,
  reach,
  stoppedTaking,
} from '#packages/engine'

export const API = 'https://slack.com/api'

/** An undefined one isn’t sent. */
export type Params = Record<string, string | number | boolean | undefined>

interface Answered {
  ok?: boolean
  /** Slack’s word for why not. */
  error?: string
  /** The scope that the key lacks. */
  needed?: string
}

/** After these the key is of no more use. */
const STOPPED = ['invalid_auth', 'token_revoked', 'account_inactive', 'not_authed', 'token_expired']
const UNREADABLE = ['channel_not_found', 'not_in_channel']

/**
 * One call of Slack’s Web API; `post` for one that changes something. Slack says no with a 200 and a
 * word, which becomes the failure’s `detail`: https://docs.slack.dev/apis/web-api/
 */
export async function method<Answer>(
  kit: ConnectorKit,
  name: string,
  params: Params = {},
  post = false,
): Promise<Answer> {
  const key = await kit.key()
  if (!key) throw notConnected(kit)
  const texts = Object.entries(params).flatMap(([param, value]) =>
    value === undefined ? [] : [[param, String(value)]],
  )
  const authorization = `Bearer ${key}`
  const url = `${API}/${name}`
  const response = post
    ? await reach(kit, url, {
        method: 'POST',
        headers: { authorization, 'content-type': 'application/json; charset=utf-8' },
        body: JSON.stringify(Object.fromEntries(texts)),
      })
    : await reach(kit, texts.length ? `${url}?${new URLSearchParams(texts)}` : url, {
        headers: { authorization },
      })
  const body = await answer<Answer & Answered>(kit, response)
  if (body.ok === true) return body
  throw refusal(kit, body)
}

function refusal(kit: ConnectorKit, { error = '', needed }: Answered) {
  if (STOPPED.includes(error)) return stoppedTaking(kit)
  if (UNREADABLE.includes(error)) {
    const line = `That channel isn’t one you can read on ${kit.name}.`
    return Object.assign(missing(line), { detail: error })
  }
  if (error !== 'missing_scope') return offline(kit, error)
  const scope = needed ? `the ${needed} scope` : 'a scope it needs'
  return blocked(
    `${kit.name} didn’t allow that: your ${kit.name} key lacks ${scope}.`,
    `Add ${needed ?? 'it'} to your ${kit.name} app’s user scopes, reinstall it, then reconnect ${kit.name}.`,
  )
}

/** Slack’s word for why it said no; undefined for any other failure, such as no answer at all. */
export function refusalOf(error: unknown): string | undefined {
  const detail = error instanceof TessaryError ? error.detail : undefined
  return detail && /^[a-z]+(_[a-z]+)*$/.test(detail) ? detail : undefined
}

/** For the `catch` of a look-up: what Slack says no to isn’t there, and any other failure goes on. */
export function nothingIfRefused(error: unknown): undefined {
  if (!refusalOf(error)) throw error
}
