import { chatPost } from './chat-post.ts'
import { NOT_WORDS, openaiList } from './model-lists.ts'
import { FREE, FREE_WIRE } from './on-this-computer.ts'
import { bearer, providerKey } from './provider-key.ts'
import type { Connection, ProviderContext, ProviderDef } from './types.ts'

/** Any server that speaks the OpenAI-compatible API; every address is a connection of its own. */
export const address: ProviderDef = {
  id: 'address',
  name: 'Another address',
  logo: 'endpoint',
  kind: 'address',
  role: 'model',
  way: 'list',
  tier: 'free',
  makes: ['text'],
  line: 'vLLM, llama.cpp, LiteLLM…',
  connect: { how: 'address', address: 'http://192.168.1.20:8000/v1' },

  async check(conn, ctx) {
    const { models, base } = await serverModels(conn, ctx)
    return { money: { kind: 'none' }, listed: models.length, address: base }
  },

  async offers(conn, ctx) {
    const { models } = await serverModels(conn, ctx)
    const ids = models.map(({ id, name }) => String(id ?? name ?? ''))
    return ids
      .filter((id) => id && !NOT_WORDS.test(id))
      .map((id) => ({
        id,
        name: id.slice(id.lastIndexOf('/') + 1),
        section: 'text',
        takes: ['words'],
        makes: ['words'],
        ...FREE,
      }))
  },

  async words(conn, ctx, model, hints) {
    return {
      model,
      send: chatPost(ctx, {
        url: `${conn.address}/chat/completions`,
        headers: await serverHeaders(conn, ctx),
        name: conn.name,
        free: true,
      }),
      tools: hints?.tools ?? true,
      ...FREE_WIRE,
    }
  },
}

async function serverModels(conn: Connection, ctx: ProviderContext) {
  return openaiList(ctx, { name: conn.name }, conn.address ?? '', await serverHeaders(conn, ctx))
}

async function serverHeaders(conn: Connection, ctx: ProviderContext) {
  const key = conn.key ? await providerKey({ name: conn.name }, conn, ctx) : undefined
  return key ? bearer(key) : undefined
}
