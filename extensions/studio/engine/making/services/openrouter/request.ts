import { ADDRESSES, withoutKey } from '#packages/models'
import { studio } from '../../../state/studio.ts'
import { aiKey, loadKeys } from '../../models/keys.ts'
import { AiError, notConnected } from './ai-error.ts'
import { errorOf } from './read-error.ts'

const BASE = `${ADDRESSES.openrouter}/api/v1`
const READ_MS = 20_000
/** OpenRouter lists the apps that use it by these. */
const APP_HEADERS = {
  'x-title': 'The Tessary',
  'http-referer': 'https://thetessary.example/studio',
}

interface RequestOptions extends Pick<RequestInit, 'method' | 'body' | 'signal'> {
  /** For whatever isn’t public. */
  key?: string
  /** A file is answered: hundreds of megabytes that hold nobody’s words. */
  isFile?: boolean
}

/** Below `/api/v1`. An answer that isn’t OK is an answer too. */
export async function request(
  path: string,
  { key, body, isFile = false, ...more }: RequestOptions,
): Promise<Response> {
  const headers: Record<string, string> = {
    ...APP_HEADERS,
    ...(body ? { 'content-type': 'application/json' } : {}),
    ...(key ? { authorization: `Bearer ${key}` } : {}),
  }
  const response = await studio().e.fetch(BASE + path, { ...more, body, headers })
  return isFile && response.ok ? response : withoutKey(response, headers)
}

/** Reads what costs nothing. Without an answer it ends after 20 seconds. */
export async function call<Answer>(
  path: string,
  { auth = false, signal }: { auth?: boolean; signal?: AbortSignal } = {},
): Promise<Answer> {
  const limit = AbortSignal.timeout(READ_MS)
  const response = await request(path, {
    key: auth ? await keyInHand() : undefined,
    signal: signal ? AbortSignal.any([signal, limit]) : limit,
  })
  if (!response.ok) throw await errorOf(response)
  const text = await response.text()
  try {
    return JSON.parse(text)
  } catch {
    throw notJson(response)
  }
}

/** A video that was paid must not wait for ever because the keychain was locked for a moment. */
export async function keyInHand(): Promise<string> {
  if (!aiKey()) await loadKeys()
  const key = aiKey()
  if (!key) throw notConnected('no_key')
  return key
}

export function notJson({ status }: Response): AiError {
  return new AiError(`OpenRouter returned ${status} with a non-JSON body`, { code: 'bad_response' })
}
