/*
 * Connects a person’s OpenAI key to the app: it checks the key, offers the models that write text,
 * and builds the wire that sends chats to the Responses API. Checking and offering share `idsOf`,
 * which filters the service’s list by id alone; offering then consults the listing for kind, price
 * and name. `words` gathers what is known of one model and gives it to `openaiSend`, whose
 * returned function handles retries, a refused thinking level, stopping and cost for each call.
 */
import { ADDRESSES } from '../addresses.ts'
import { type CacheRates, costByRates, withCache } from './cache-rates.ts'
import { events } from './event-stream.ts'
import { bareOffer, listedLike, listedOffer, newestFirst, ratesOf } from './listed-offers.ts'
import { NOT_WORDS, openaiList } from './model-lists.ts'
import { type ModelResponse, type ResponseEvent, responseOf, streamedOf } from './openai-answer.ts'
import { openaiRequest, type RequestOptions, type ThinkingLevel } from './openai-request.ts'
import { bearer, keyFor } from './provider-key.ts'
import { FailedStatus, post, twice } from './twice.ts'
import type { ProviderContext, ProviderDef, Wire, WireAnswer } from './types.ts'
import { stoppedOf } from './unfinished.ts'

const API = `${ADDRESSES.openai}/v1`
const PLATFORM = ADDRESSES.openaiPlatform.replace('https://', '')

/**
 * A level outside this list is dropped before sending, so such a chat goes out without a thinking
 * setting.
 */
const LEVELS: readonly ThinkingLevel[] = ['low', 'medium', 'high']

/** Dated copies of a model, models for other APIs than this one, and those that a person tuned. */
const NOT_OFFERED =
  /-\d{4}(?:-\d{2}-\d{2}|-preview)?$|^chatgpt-|-search-preview|-instruct$|^(?:davinci|babbage)-\d+$|:/

/** The person’s own OpenAI key. */
export const openai: ProviderDef = {
  id: 'openai',
  name: 'OpenAI',
  logo: 'openai',
  kind: 'key',
  role: 'model',
  way: 'list',
  tier: 'paid',
  makes: ['text'],
  line: 'Words',
  maker: 'openai',
  connect: {
    how: 'key',
    page: `${ADDRESSES.openaiPlatform}/api-keys`,
    looks: 'sk-…',
    steps: [
      `Sign in at **${PLATFORM}** and open **API keys**.`,
      'Click **Create new secret key**, name it **The Tessary**, and copy it.',
      'Paste it here. OpenAI bills your account as you go.',
    ],
  },

  async check(conn, ctx) {
    const ids = await idsOf(ctx, await keyFor(openai, conn, ctx))
    return { money: { kind: 'none' }, listed: ids.length }
  },

  async offers(conn, ctx) {
    const key = await keyFor(openai, conn, ctx)
    // The listing is refreshed alongside the id request, and both must finish before the ids are
    // looked up in it.
    const [ids] = await Promise.all([idsOf(ctx, key), ctx.listing.keepFresh()])
    return newestFirst(
      ids.flatMap((id) => {
        // A model unknown to the listing is still offered, with bare facts. A known one is offered
        // if it belongs to the text section, under the service’s own id, since the listing may
        // spell it differently.
        const listedModel = listedLike(ctx.listing, openai.id, id)
        if (!listedModel) return [bareOffer(openai, id)]
        const offer = listedOffer(listedModel)
        return offer?.section === 'text' ? [{ ...offer, id }] : []
      }),
    )
  },

  async words(conn, ctx, model, hints): Promise<Wire> {
    const key = await keyFor(openai, conn, ctx)
    const listedModel = listedLike(ctx.listing, openai.id, model)
    // An unlisted model counts as one that doesn’t think: it gets no thinking setting and keeps
    // the chat’s own token cap.
    const reasons = listedModel?.params.includes('reasoning') ?? false
    const price = hints?.tokens ?? ratesOf(listedModel) ?? null
    // Without a price there are no rates, and the cost of an answer can’t be reckoned from its
    // tokens.
    const rates = price && withCache(price, listedModel)
    return {
      model,
      send: openaiSend(ctx, key, { reasons, most: listedModel?.most }, rates),
      structured: true,
      thinking: reasons ? 'reasoning_effort' : null,
      tools: hints?.tools ?? true,
      price,
      free: false,
      carries: true,
    }
  },
}

/** The models that write words. */
async function idsOf(ctx: ProviderContext, key: string) {
  const { models } = await openaiList(ctx, openai, API, bearer(key))
  return models
    .map(({ id }) => String(id))
    .filter((id) => !NOT_WORDS.test(id) && !NOT_OFFERED.test(id))
}

function openaiSend(
  ctx: ProviderContext,
  key: string,
  facts: Pick<RequestOptions, 'reasons' | 'most'>,
  rates: CacheRates | null,
): Wire['send'] {
  return async (chat, { signal, onDelta } = {}) => {
    const { model, stream } = chat
    // Both this and `note` live inside one call, so a refused level is tried again on the next.
    let level = LEVELS.find((known) => known === chat.reasoning_effort)
    let note: string | undefined

    const create = () =>
      post(ctx, `${API}/responses`, {
        headers: bearer(key),
        body: openaiRequest(chat, { ...facts, level }),
        signal,
      })
    // Sits inside `twice`, so a refused level is no failure to wait for. Once `level` is cleared,
    // a later retry goes out without it as well.
    const createAnyway = async () => {
      try {
        return await create()
      } catch (error) {
        if (!level || signal?.aborted || !refusesThinking(error)) throw error
        note = `OpenAI didn’t take the thinking setting “${level}” for ${model}; it answered as usual.`
        level = undefined
        return create()
      }
    }

    const options = { name: openai.name, free: false, sleep: ctx.sleep, signal }
    // A whole answer is read within the retried step. For a stream just its opening is, so pieces
    // already handed to `onDelta` aren’t sent a second time.
    const whole = async () => {
      const response = await createAnyway()
      return responseOf((await response.json()) as ModelResponse, model)
    }
    let answer: WireAnswer
    try {
      if (stream) {
        const chunks = events<ResponseEvent>(await twice(options, createAnyway))
        answer = await streamedOf(chunks, { signal, onDelta, model })
      } else {
        answer = await twice(options, whole)
      }
    } catch (error) {
      // An abort that surfaces as an error, for example while waiting to retry, becomes a stopped
      // answer instead of a failure.
      if (signal?.aborted) return stoppedOf()
      throw error
    }
    // Without a proper finish the usage may be partial or zero, so no cost is told rather than one
    // that is too low.
    const ended = answer.finish !== null && answer.finish !== 'stopped'
    const cost = ended ? costByRates(answer.usage, rates) : null
    return { ...answer, cost, ...(note && { note }) }
  }
}

/** Which models take which level isn’t listed anywhere: the refusal tells. */
function refusesThinking(error: unknown) {
  // The status alone isn’t enough, as a 400 can have other causes; the body has to mention
  // reasoning or effort.
  if (!(error instanceof FailedStatus) || error.status !== 400) return false
  return /reasoning|effort/i.test(error.body)
}
