import { blocked } from '#packages/contracts'
import { ADDRESSES } from '../addresses.ts'
import type { Listing } from '../facts/types.ts'
import { anthropicRequest } from './anthropic-request.ts'
import { type MessageEvent, streamedMessage } from './anthropic-stream.ts'
import type { AnthropicModel } from './anthropic-thinking.ts'
import { type CacheRates, costByRates, withCache } from './cache-rates.ts'
import { Refused } from './errors.ts'
import { events } from './event-stream.ts'
import { bareOffer, listedLike, listedOffer, newestFirst, ratesOf } from './listed-offers.ts'
import { get, json } from './model-lists.ts'
import { keyFor } from './provider-key.ts'
import { providerWords } from './provider-words.ts'
import { refusalText } from './refusal-text.ts'
import { listRefusal } from './refusals.ts'
import { FailedStatus, post, twice } from './twice.ts'
import type { Connection, ProviderContext, ProviderDef, Wire } from './types.ts'
import { stoppedOf } from './unfinished.ts'

const API = `${ADDRESSES.anthropic}/v1`
const CONSOLE = ADDRESSES.anthropicConsole.replace('https://', '')
const VERSION = '2023-06-01'
/** Lets a request say what becomes of earlier reasoning that no longer fits. */
const BINDING = 'thinking-binding-controls-2026-08-01'
const MOST_PAGES = 5

/** The person’s own Anthropic key. */
export const anthropic: ProviderDef = {
  id: 'anthropic',
  name: 'Anthropic',
  logo: 'anthropic',
  kind: 'key',
  role: 'model',
  way: 'list',
  tier: 'paid',
  makes: ['text'],
  line: 'Words',
  maker: 'anthropic',
  connect: {
    how: 'key',
    page: `${ADDRESSES.anthropicConsole}/settings/keys`,
    looks: 'sk-ant-…',
    steps: [
      `Sign in at **${CONSOLE}**, pick a **workspace**, and open its **API keys**.`,
      'Click **Create key** there, name it **The Tessary**, and copy it. A key for the whole organisation is refused by Anthropic.',
      'Paste it here. Anthropic bills your account as you go.',
    ],
  },

  async check(conn, ctx) {
    const models = await listedModels(conn, ctx, await keyFor(anthropic, conn, ctx))
    return { money: { kind: 'none' }, listed: models.length }
  },

  async offers(conn, ctx) {
    const key = await keyFor(anthropic, conn, ctx)
    const [models] = await Promise.all([listedModels(conn, ctx, key), ctx.listing.keepFresh()])
    return newestFirst(
      models.map(({ id, display_name }) => {
        const listedModel = listedLike(ctx.listing, anthropic.id, id)
        const offer = (listedModel && listedOffer(listedModel)) ?? bareOffer(anthropic, id)
        return { ...offer, id, name: display_name || id }
      }),
    )
  },

  async words(conn, ctx, model, hints): Promise<Wire> {
    const key = await keyFor(anthropic, conn, ctx)
    const listedModel = listedLike(ctx.listing, anthropic.id, model)
    const price = hints?.tokens ?? ratesOf(listedModel) ?? null
    const description = await modelFor(conn, ctx, key, model)
    return {
      model,
      send: anthropicSend(ctx, key, {
        model: description,
        rates: price && withCache(price, listedModel),
      }),
      structured: false,
      thinking: 'anthropic',
      tools: hints?.tools ?? true,
      price,
      free: false,
      caches: true,
      carries: true,
    }
  },
}

function anthropicHeaders(key: string): Record<string, string> {
  return { 'x-api-key': key, 'anthropic-version': VERSION }
}

/** An engine’s models as the service described them last, by connection and id. */
const described = new WeakMap<Listing, Map<string, AnthropicModel>>()

function describedIn({ listing }: ProviderContext) {
  const descriptions = described.get(listing) ?? new Map<string, AnthropicModel>()
  described.set(listing, descriptions)
  return descriptions
}

async function listedModels({ id: conn }: Connection, ctx: ProviderContext, key: string) {
  const { name } = anthropic
  const models: AnthropicModel[] = []
  let after = ''
  for (let page = 0; page < MOST_PAGES; page++) {
    const query = new URLSearchParams({ limit: '100', ...(after && { after_id: after }) })
    const response = await get(ctx, `${API}/models?${query}`, {
      name,
      headers: anthropicHeaders(key),
    })
    if (!response.ok) throw await listFailure(response)
    const { data, has_more, last_id } = ((await json(response, name)) ?? {}) as {
      data?: AnthropicModel[]
      has_more?: boolean
      last_id?: string | null
    }
    if (!data?.length) break
    models.push(...data)
    if (!has_more || !last_id) break
    after = last_id
  }
  const descriptions = describedIn(ctx)
  for (const model of models) descriptions.set(`${conn}|${model.id}`, model)
  return models
}

/** Undefined when it can’t be read: calls work without, and the next wire asks again. */
async function modelFor({ id: conn }: Connection, ctx: ProviderContext, key: string, id: string) {
  const descriptions = describedIn(ctx)
  const description = descriptions.get(`${conn}|${id}`)
  if (description) return description
  try {
    const url = `${API}/models/${encodeURIComponent(id)}`
    const response = await get(ctx, url, { name: anthropic.name, headers: anthropicHeaders(key) })
    if (!response.ok) return undefined
    const model = (await response.json()) as AnthropicModel
    descriptions.set(`${conn}|${id}`, model)
    return model
  } catch {
    return undefined
  }
}

async function listFailure(response: Response) {
  const line = workspaceLine(response.status, await refusalText(response))
  return line ? new Refused(line, WORKSPACE_FIX) : listRefusal(response.status, anthropic)
}

const WORKSPACE_FIX = `Make the key inside a workspace at ${CONSOLE} (Workspaces › API keys), then paste that one here.`

/** The service’s words when it refuses a key because that belongs to no workspace. */
function workspaceLine(status: number, body: string) {
  const words = providerWords(body) ?? body.trim()
  return status === 400 && /workspace/i.test(words) ? `Anthropic: ${words}` : undefined
}

function anthropicSend(
  ctx: ProviderContext,
  key: string,
  { model, rates }: { model: AnthropicModel | undefined; rates: CacheRates | null },
): Wire['send'] {
  return async (chat, { signal, onDelta } = {}) => {
    const { body, system, carries } = anthropicRequest(chat, model)
    const headers = { ...anthropicHeaders(key), ...(carries && { 'anthropic-beta': BINDING }) }
    let response: Response
    try {
      response = await twice(
        { name: anthropic.name, free: false, sleep: ctx.sleep, signal },
        async () => {
          try {
            return await post(ctx, `${API}/messages`, { headers, body, signal })
          } catch (error) {
            throw keyRefusal(error) ?? error
          }
        },
      )
    } catch (error) {
      if (signal?.aborted) return stoppedOf()
      throw error
    }
    const answer = await streamedMessage(events<MessageEvent>(response), {
      signal,
      onDelta: chat.stream ? onDelta : undefined,
      by: { model: chat.model, system },
    })
    // What it wrote is counted at its end alone.
    if (answer.finish === null || answer.finish === 'stopped') return answer
    return { ...answer, cost: costByRates(answer.usage, rates) }
  }
}

function keyRefusal(error: unknown) {
  const line = error instanceof FailedStatus && workspaceLine(error.status, error.body)
  return line ? blocked(line, WORKSPACE_FIX) : undefined
}
