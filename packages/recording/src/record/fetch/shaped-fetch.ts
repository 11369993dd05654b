import { parseJson } from '#packages/contracts'
import type { FetchLike } from '#packages/store/light.ts'
import { errorIn } from '../../mask/error-in.ts'
import { headersBy } from '../../mask/headers-by.ts'
import { requestOut } from '../../mask/masked-fetch.ts'
import { wordsOf } from '../../normal/content-type.ts'
import { errorOf, keepBody, keptHeaders } from '../../normal/keep-answer.ts'
import { addressOf } from '../../normal/requests.ts'
import type { Exchange, Recording } from '../exchanges.ts'
import { filterAnswer } from '../filter-answer.ts'
import { ReadOnly, refusedRead, type Shape } from '../read-only.ts'

const JSON_TYPE = 'application/json'

/** They tell of the body as it was sent. */
const OF_BODY = ['content-length', 'content-encoding', 'transfer-encoding']

interface ShapedRequest {
  input: Parameters<FetchLike>[0]
  init: RequestInit | undefined
  method: string
  exchange: Exchange<'fetch'>
  recording: Recording
}

/** Asks one of the person’s own accounts: for reading alone, and for what the mask lets in. */
export async function shapedFetch(
  shape: Shape,
  world: FetchLike,
  { input, init, method, exchange, recording }: ShapedRequest,
): Promise<Response> {
  const { dir, options } = recording
  const { mask } = options
  const real = mask ? await requestOut(input, init, mask) : { url: addressOf(input) }
  const why = refusedRead(shape, method, real.url, mask)
  if (!mask || why !== undefined) {
    const error = new ReadOnly(String(why))
    exchange.keep(() => ({ answer: { error: errorOf(error, options) }, took: 0 }))
    throw error
  }

  let response: Response
  let bytes: Uint8Array
  try {
    response = await world(real.url, real.init)
    bytes = new Uint8Array(await response.arrayBuffer())
  } catch (thrown) {
    const error = errorIn(thrown, mask)
    exchange.keep(() => ({ answer: { error: errorOf(error, options) } }))
    throw error
  }
  const { status, statusText } = response
  const headers = headersBy(response.headers, (value) => mask.swapText(value))
  for (const name of OF_BODY) headers.delete(name)

  const json = parseJson(wordsOf(bytes, '') ?? '')
  if (json === undefined) {
    const head = { status, statusText, headers: keptHeaders(headers, options) }
    exchange.keep(() => ({ answer: { ...head, dropped: 'not words' } }))
    return new Response(null, { status, statusText, headers })
  }

  headers.set('content-type', JSON_TYPE)
  const shaped = JSON.stringify(filterAnswer(shape, real.url, json, mask) ?? null)
  const body = new TextEncoder().encode(mask.swapWords(shaped))
  const head = { status, statusText, headers: keptHeaders(headers, options) }
  exchange.keep(() => ({ answer: { ...head, ...keepBody(dir, body, JSON_TYPE, options) } }))
  return new Response(body, { status, statusText, headers })
}
