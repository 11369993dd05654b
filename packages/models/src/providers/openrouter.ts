import { ADDRESSES } from '../addresses.ts'
import { answerOf } from './answers.ts'
import { saysSomething } from './chat-post.ts'
import { listedOffer, ratesOf } from './listed-offers.ts'
import { get, json } from './model-lists.ts'
import { bearer, keyFor } from './provider-key.ts'
import { listRefusal, wrongKey } from './refusals.ts'
import { post, twice } from './twice.ts'
import type {
  ChatBody,
  Money,
  ProviderContext,
  ProviderDef,
  Wire,
  WireAnswer,
  WireMessage,
} from './types.ts'
import { saidUntil, stoppedOf } from './unfinished.ts'

const API = `${ADDRESSES.openrouter}/api/v1`
const SITE = ADDRESSES.openrouter.replace('https://', '')

/** How long to wait before each look at what an answer cost: its record comes a little later. */
const COST_WAITS_MS = [500, 1000, 1500]

/** One account that reaches every kind of model. Its offers are the listing that the core keeps. */
export const openrouter: ProviderDef = {
  id: 'openrouter',
  name: 'OpenRouter',
  logo: 'openrouter',
  kind: 'key',
  role: 'model',
  way: 'list',
  tier: 'paid',
  makes: ['text', 'image', 'video', 'sound', 'decision'],
  line: 'Everything',
  connect: {
    how: 'key',
    page: `${ADDRESSES.openrouter}/settings/keys`,
    looks: 'sk-or-…',
    steps: [
      `Sign in at **${SITE}** and open **Keys**.`,
      'Click **Create key**, name it **The Tessary**, and copy it.',
      'Paste it here. It pays for each request as it goes, usually well under $0.10.',
    ],
  },

  async check(conn, ctx) {
    const money = await readBalance(ctx, await keyFor(openrouter, conn, ctx))
    return { money, listed: ctx.listing.get().total }
  },

  async offers(_conn, { listing }, { fresh } = {}) {
    const { models } = fresh ? await listing.keepFresh() : listing.get()
    return models.flatMap((listed) => listedOffer(listed) ?? [])
  },

  stale: (_conn, { listing }) => listing.get().from === 'snapshot',

  async balance(conn, ctx) {
    const key = await ctx.key(conn)
    return key ? readBalance(ctx, key) : { kind: 'none' }
  },

  async words(conn, ctx, model, hints): Promise<Wire> {
    const key = await keyFor(openrouter, conn, ctx)
    const listedModel = ctx.listing.find(model)
    const params = listedModel?.params ?? []
    return {
      model,
      send: openrouterSend(ctx, key),
      structured:
        hints?.structured ??
        (params.includes('structured_outputs') || params.includes('response_format')),
      thinking: 'reasoning',
      tools: hints?.tools ?? (!listedModel || params.includes('tools')),
      price: hints?.tokens ?? ratesOf(listedModel) ?? null,
      free: false,
      caches: model.startsWith('anthropic/'),
      carries: true,
    }
  },
}

function openrouterHeaders(key: string) {
  return { ...bearer(key), 'x-title': 'The Tessary' }
}

/** Throws where neither the key nor its account is told of: nobody knows then that the key is good. */
async function readBalance(ctx: ProviderContext, key: string): Promise<Money> {
  const { name } = openrouter
  const options = { name, headers: openrouterHeaders(key) }
  const [own, account] = await Promise.all([
    get(ctx, `${API}/key`, options),
    get(ctx, `${API}/credits`, options),
  ])
  // Only an account’s management keys may read its credits: the key may be good all the same.
  if (account.status === 401 || [401, 403].includes(own.status)) throw wrongKey(openrouter)
  if (!own.ok && !account.ok) throw listRefusal(own.status, openrouter)
  const dataOf = async (response: Response) => {
    const body = response.ok ? await json(response, name) : undefined
    return (body as { data?: Record<string, unknown> } | undefined)?.data
  }
  const usd = moneyLeft(await dataOf(own), await dataOf(account))
  return usd === undefined ? { kind: 'none' } : { kind: 'balance', usd, at: ctx.now() }
}

/**
 * The US dollars that a key may still spend, by what OpenRouter tells of it and of its account:
 * the lesser of both, and undefined where neither is told.
 */
function moneyLeft(
  { limit_remaining }: Record<string, unknown> = {},
  { total_credits, total_usage }: Record<string, unknown> = {},
): number | undefined {
  const amounts = [
    ...(typeof limit_remaining === 'number' ? [limit_remaining] : []),
    ...(typeof total_credits === 'number' ? [total_credits - Number(total_usage ?? 0)] : []),
  ]
  if (amounts.length === 0) return undefined
  return Math.max(0, Math.round(Math.min(...amounts) * 100) / 100)
}

function openrouterSend(ctx: ProviderContext, key: string): Wire['send'] {
  const headers = openrouterHeaders(key)
  return async (body, { signal, onDelta } = {}) => {
    const accept = body.stream ? 'text/event-stream' : 'application/json'
    const sent = { headers: { ...headers, accept }, body: openrouterRequest(body), signal }
    const carry = { wire: 'openrouter', model: body.model } as const
    try {
      const response = await twice(
        { name: openrouter.name, free: false, sleep: ctx.sleep, signal },
        () => post(ctx, `${API}/chat/completions`, sent),
      )
      const answer = await answerOf(response, { stream: body.stream, signal, onDelta, carry })
      if (answer.cost !== null || !answer.id || answer.finish === 'stopped') return answer
      return { ...answer, cost: await costOfGeneration(ctx, answer.id, headers, signal) }
    } catch (error) {
      if (signal?.aborted) return saidUntil(error) ?? stoppedOf()
      throw error
    }
  }
}

/** What an answer cost, from the service’s record of it. */
async function costOfGeneration(
  ctx: ProviderContext,
  id: string,
  headers: Record<string, string>,
  signal: AbortSignal | undefined,
): Promise<WireAnswer['cost']> {
  const url = `${API}/generation?${new URLSearchParams({ id })}`
  for (const wait of COST_WAITS_MS) {
    await ctx.sleep(wait)
    if (signal?.aborted) return null
    try {
      const response = await get(ctx, url, { name: openrouter.name, headers })
      const { data } = (await response.json()) as { data?: { total_cost?: unknown } }
      if (response.ok && typeof data?.total_cost === 'number') return data.total_cost
    } catch {
      // The next look may find it; without any the caller prices the answer by its tokens.
    }
  }
  return null
}

/** The request as this service takes it; nothing else of the body goes out. */
function openrouterRequest(body: ChatBody) {
  const { model, messages, stream, max_tokens, tools, tool_choice, response_format, reasoning } =
    body
  return {
    model,
    messages: messages.filter(saysSomething).map((message) => withOwnReasoning(message, model)),
    stream: Boolean(stream),
    ...(stream && { stream_options: { include_usage: true } }),
    max_tokens,
    ...(tools?.length && { tools }),
    tool_choice,
    ...(response_format?.type === 'json_schema' && { response_format }),
    reasoning,
  }
}

/** With the reasoning of the answer that it was, when this very model made it. */
function withOwnReasoning(message: WireMessage, model: string) {
  if (message.role !== 'assistant') return message
  const { carry = [], tool_calls, ...rest } = message
  const details = carry.flatMap((one) =>
    one.wire === 'openrouter' && one.model === model && one.details.length > 0 ? [one.details] : [],
  )
  return {
    ...rest,
    ...(tool_calls?.length && { tool_calls }),
    ...(details[0] && { reasoning_details: details[0] }),
  }
}
