import { basename } from 'node:path'
import { makerOf } from '../facts/makers.ts'
import { chatPost } from './chat-post.ts'
import type { Offer, ProviderContext, Wire } from './types.ts'

/*
 * What the model programs on this computer have in common: they cost nothing, and their servers
 * listen on ports of their own.
 */

export const FREE = {
  price: { usd: 0, per: 'message' },
  tokens: { in: 0, out: 0 },
} as const satisfies Pick<Offer, 'price' | 'tokens'>

export const FREE_WIRE = {
  structured: false,
  thinking: null,
  price: FREE.tokens,
  free: true,
} as const satisfies Partial<Wire>

/** The way to a model of a program whose server speaks the OpenAI-compatible API. */
export function localWire(
  ctx: ProviderContext,
  { name, address, model, tools }: { name: string; address: string; model: string; tools: boolean },
): Wire {
  const url = `${address}/chat/completions`
  return { model, send: chatPost(ctx, { url, name, free: true }), tools, ...FREE_WIRE }
}

/** A model file or folder. */
export function fileOffer(id: string, path: string, { tools = true } = {}): Offer {
  return {
    id,
    name: basename(path).replace(/\.(?:gguf|safetensors)$/i, ''),
    section: 'text',
    // An id that is a whole path names no maker.
    ...(id.indexOf('/') > 0 && makerOf({ id, name: '' })),
    takes: ['words'],
    makes: ['words'],
    ...FREE,
    path,
    ...(!tools && { facts: { tools } }),
  }
}
