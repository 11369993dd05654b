import type { FetchLike } from '#packages/store/light.ts'
import type { Mask } from '../types/index.ts'
import { bodyOut, fieldsOut } from './body-out.ts'
import { errorIn } from './error-in.ts'
import { headersBy } from './headers-by.ts'
import { responseIn } from './response-in.ts'

/** A fetch that is asked in demo values, asks the world in real ones, and answers in demo ones. */
export function maskedFetch(fetch: FetchLike, mask: Mask): FetchLike {
  return async (input, init) => {
    const real = await requestOut(input, init, mask)
    try {
      return await responseIn(await fetch(real.url, real.init), mask)
    } catch (error) {
      throw errorIn(error, mask)
    }
  }
}

/** The request in real values. */
export async function requestOut(
  input: string | URL | Request,
  init: RequestInit | undefined,
  mask: Mask,
): Promise<{ url: string | URL; init?: RequestInit }> {
  const request = typeof input === 'object' && 'url' in input ? input : undefined
  const address = request ? request.url : (input as string | URL)
  const text = addressOut(String(address), mask)
  const url = text === String(address) ? address : text

  const demo = request ? { ...(await optionsOf(request)), ...withValue(init) } : init
  if (!demo) return { url }
  const real = { ...demo }
  if (demo.headers) real.headers = headersBy(demo.headers, (value) => mask.unswapText(value))
  if (demo.body) real.body = bodyOut(demo.body, mask, new Headers(demo.headers).get('content-type'))
  if (real.body !== demo.body && real.headers instanceof Headers) {
    real.headers.delete('content-length')
  }
  return { url, init: real }
}

function addressOut(address: string, mask: Mask): string {
  // What stands after "#" is never sent.
  const [sent = ''] = address.split('#', 1)
  const [page = '', ...query] = sent.split('?')
  const realPage = mask.unswapText(page).replace(/[?#]/g, encodeURIComponent)
  const real = query.length > 0 ? `${realPage}?${fieldsOut(query.join('?'), mask)}` : realPage
  return real === sent ? address : real
}

async function optionsOf(request: Request): Promise<RequestInit> {
  const { method, headers, signal, redirect } = request
  const hasBody = request.body && !['GET', 'HEAD'].includes(method)
  const body = hasBody ? await request.clone().arrayBuffer() : undefined
  return { method, headers, signal, redirect, body: body?.byteLength ? body : undefined }
}

/** What is undefined leaves a request as it is. */
function withValue(init: RequestInit = {}): RequestInit {
  return Object.fromEntries(Object.entries(init).filter(([, value]) => value !== undefined))
}
