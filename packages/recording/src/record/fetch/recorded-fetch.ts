import type { FetchLike } from '#packages/store/light.ts'
import { originOf, pollId } from '../../folder/polls.ts'
import { maskedFetch } from '../../mask/masked-fetch.ts'
import { isLocal, whoOf } from '../../normal/hosts.ts'
import { errorOf } from '../../normal/keep-answer.ts'
import { addressOf, normaliseFetch } from '../../normal/requests.ts'
import type { FetchRequest, Poll } from '../../types/index.ts'
import type { Exchanges, Recording } from '../exchanges.ts'
import { isShape } from '../read-only.ts'
import { recordedResponse } from './recorded-response.ts'
import { shapedFetch } from './shaped-fetch.ts'

/** A fetch that keeps what the world answers. `world` is asked in real values. */
export function recordedFetch(world: FetchLike, recording: Recording): FetchLike {
  const { options, exchanges } = recording
  const masked = options.mask ? maskedFetch(world, options.mask) : world

  return async (input, init) => {
    const url = addressOf(input)
    if (isLocal(url)) return world(input, init)

    const at = exchanges.ms()
    const request = await normaliseFetch(input, init, options)
    const who = whoOf(url.hostname)
    const exchange = exchanges.begin('fetch', {
      who,
      request,
      at,
      poll: isShape(who) ? undefined : pollOf(request, at, exchanges),
      line: `${request.method} ${request.host}${request.path}`,
    })
    if (isShape(who)) {
      const { method } = request
      return shapedFetch(who, world, { input, init, method, exchange, recording })
    }

    let response: Response
    try {
      response = await masked(input, init)
    } catch (error) {
      exchange.keep(() => ({ answer: { error: errorOf(error, options) } }))
      throw error
    }
    return recordedResponse(response, { who, exchange, recording })
  }
}

function pollOf(request: FetchRequest, at: number, { calls }: Exchanges): Poll | undefined {
  const id = pollId('fetch', request)
  if (id === undefined) return undefined
  const origin = originOf(calls, id, at)
  return { id, since: at - (origin?.at ?? 0), from: origin?.n ?? null }
}
