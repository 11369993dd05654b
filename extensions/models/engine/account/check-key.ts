import { isRecord } from '#packages/contracts'
import { ADDRESSES, routerMoneyLeft } from '#packages/models'
import type { FetchLike } from '#packages/store'

export const API = `${ADDRESSES.openrouter}/api/v1`
const WAIT_MS = 15_000

/** What OpenRouter says of a key: the US dollars that it may still spend, if told, or what is wrong. */
export type KeyCheck =
  { ok: true; balance: number | undefined } | { ok: false; error: 'offline' | 'wrong_key' }

/**
 * A key may have a limit of its own, below what is left on the account, and not every key may read
 * the account: https://openrouter.ai/docs/api-reference/limits
 */
export async function checkKey(
  fetch: FetchLike,
  key: string,
  signal?: AbortSignal,
): Promise<KeyCheck> {
  const headers = headersOf(key)
  if (!headers) return { ok: false, error: 'wrong_key' }
  const ask = async (path: string) => {
    const late = AbortSignal.timeout(WAIT_MS)
    const ends = signal ? AbortSignal.any([signal, late]) : late
    const answer = await fetch(`${API}${path}`, { headers, signal: ends })
    return { answer, data: answer.ok ? await answerData(answer) : {} }
  }

  try {
    const { answer, data } = await ask('/key')
    if (answer.status === 401 || answer.status === 403) return { ok: false, error: 'wrong_key' }
    if (!answer.ok) return { ok: false, error: 'offline' }
    const account = await ask('/credits').catch(() => undefined)
    return { ok: true, balance: routerMoneyLeft(data, account?.data) }
  } catch {
    return { ok: false, error: 'offline' }
  }
}

/** Undefined for a key that no request can carry, such as one copied with its “…”. */
function headersOf(key: string) {
  try {
    return new Headers({ authorization: `Bearer ${key}` })
  } catch {
    return undefined
  }
}

async function answerData(answer: Response): Promise<Record<string, unknown>> {
  const body: unknown = await answer.json()
  return isRecord(body) && isRecord(body.data) ? body.data : {}
}
