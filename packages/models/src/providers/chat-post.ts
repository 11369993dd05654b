import type { FetchLike } from '#packages/store'
import { answerOf } from './answers.ts'
import { post, twice } from './twice.ts'
import type { ContentPart, Wire, WireMessage } from './types.ts'
import { stoppedOf } from './unfinished.ts'

export interface ChatPostOptions {
  url: string
  headers?: Record<string, string>
  /** Who is asked, for the failure’s words. */
  name: string
  /** It is a program that the person runs. */
  free: boolean
}

/** The `send` of a wire to one OpenAI-compatible chat address. */
export function chatPost(
  ctx: { fetch: FetchLike; sleep(ms: number): Promise<void> },
  { url, headers, name, free }: ChatPostOptions,
): Wire['send'] {
  return async (body, { signal, onDelta } = {}) => {
    const sent = { ...body, messages: body.messages.filter(saysSomething) }
    let response: Response
    try {
      response = await twice({ name, free, sleep: ctx.sleep, signal }, () =>
        post(ctx, url, { headers, body: sent, signal }),
      )
    } catch (error) {
      if (signal?.aborted) return stoppedOf()
      throw error
    }
    return answerOf(response, { stream: body.stream, signal, onDelta })
  }
}

/**
 * False for an assistant message with neither text nor calls, which services refuse: one empty
 * answer would else break every later turn of its chat.
 */
export function saysSomething(message: WireMessage) {
  if (message.role !== 'assistant' || message.tool_calls?.length) return true
  const { content } = message
  return Array.isArray(content) ? content.some(isFilled) : Boolean(content)
}

function isFilled(part: ContentPart) {
  return part.type !== 'text' || part.text !== ''
}
