import { missing, TessaryError } from '#packages/contracts'
import { answerOf } from './answers.ts'
import { saysSomething } from './chat-post.ts'
import { Answered } from './errors.ts'
import { FREE, FREE_WIRE } from './on-this-computer.ts'
import type { ProviderContext, ProviderDef, Wire } from './types.ts'
import { stoppedOf } from './unfinished.ts'

const MODEL = 'system'

/** The language model that macOS carries. */
export const apple: ProviderDef = {
  id: 'apple',
  name: 'Apple Intelligence',
  logo: 'apple',
  kind: 'mac',
  role: 'model',
  way: 'builtin',
  tier: 'free',
  makes: ['text'],
  line: 'Built in',
  connect: { how: 'detect' },
  slow: true,

  async check(_conn, ctx) {
    const state = await ctx.apple.state()
    if (!state.ok) throw missing(state.line)
    return { money: { kind: 'none' }, listed: 1, version: state.version }
  },

  offers: async () => [
    {
      id: MODEL,
      name: 'Apple on-device model',
      section: 'text',
      maker: { id: 'apple', name: 'Apple' },
      logo: 'apple',
      takes: ['words'],
      makes: ['words'],
      ...FREE,
      facts: { tools: false, structured: false },
    },
  ],

  words: async (_conn, ctx) => ({ model: MODEL, send: appleSend(ctx), tools: false, ...FREE_WIRE }),
}

function appleSend(ctx: ProviderContext): Wire['send'] {
  return async (body, { signal, onDelta } = {}) => {
    const sent = { ...body, messages: body.messages.filter(saysSomething) }
    try {
      const response = await ctx.apple.send(sent, signal)
      if (!response.ok) throw await bridgeFailure(response)
      return await answerOf(response, { stream: body.stream, signal, onDelta })
    } catch (error) {
      if (signal?.aborted && !(error instanceof Answered)) return stoppedOf()
      throw error
    }
  }
}

async function bridgeFailure(response: Response) {
  const { error } = (await response.json().catch(() => ({}))) as { error?: { message?: string } }
  return new TessaryError(error?.message || 'Apple’s on-device model didn’t answer.', {
    status: response.status,
  })
}
