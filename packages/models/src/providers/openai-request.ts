import { textOfMessage } from './message-text.ts'
import type { ChatBody, ContentPart, SentCall, WireMessage } from './types.ts'

/** How hard the service can be asked to think. */
export type ThinkingLevel = 'low' | 'medium' | 'high'

export interface RequestOptions {
  /** It thinks before it answers. */
  reasons: boolean
  /** Its most output tokens. */
  most?: number
  level?: ThinkingLevel
}

/** One entry of what the model reads; calls, their results and reasoning stand beside messages. */
type InputItem = Record<string, unknown>

/** A chat call as the Responses API takes it; the service stores nothing of it. */
export function openaiRequest(chat: ChatBody, { reasons, most, level }: RequestOptions) {
  const { model, messages, stream } = chat
  const instructions = messages
    .filter(({ role }) => role === 'system')
    .map(textOfMessage)
    .filter(Boolean)
    .join('\n\n')
  return {
    model,
    ...(instructions && { instructions }),
    input: messages.flatMap((message) => itemsOf(message, model)),
    // Reasoning counts as output: under a cap meant for the answer there might be none of it.
    max_output_tokens: reasons ? most : chat.max_tokens,
    ...openaiTools(chat),
    ...(level && { reasoning: { effort: level }, include: ['reasoning.encrypted_content'] }),
    ...formatOf(chat.response_format),
    store: false,
    ...(stream && { stream }),
  }
}

function itemsOf(message: WireMessage, model: string): InputItem[] {
  switch (message.role) {
    case 'system':
      return []
    case 'tool': {
      const output = textOfMessage(message)
      return [{ type: 'function_call_output', call_id: message.tool_call_id, output }]
    }
    case 'assistant':
      return assistantItems(message, model)
    case 'user': {
      const { content } = message
      return [{ role: 'user', content: Array.isArray(content) ? content.map(partOf) : content }]
    }
  }
}

function partOf(part: ContentPart) {
  if (part.type === 'text') return { type: 'input_text', text: part.text }
  return { type: 'input_image', image_url: part.image_url.url, detail: 'auto' }
}

/**
 * An answer with the reasoning that came with it, each item in its first place: the service
 * refuses reasoning without the text or call that followed it.
 */
function assistantItems(message: Extract<WireMessage, { role: 'assistant' }>, model: string) {
  const { tool_calls = [], carry = [] } = message
  const own = carry.find((one) => one.wire === 'openai' && one.model === model)
  const items: InputItem[] = []
  const calls = new Map(tool_calls.map((call) => [call.id, call]))
  let text = textOfMessage(message)

  const placeText = (phase?: unknown) => {
    if (text) items.push({ role: 'assistant', content: text, ...(phase ? { phase } : {}) })
    text = ''
  }
  const placeCall = (call: SentCall | undefined) => {
    if (call && calls.delete(call.id)) items.push(callItem(call))
  }
  for (const item of own?.wire === 'openai' ? own.items : []) {
    if (item.type === 'reasoning') items.push(item)
    else if (item.type === 'message') placeText(item.phase)
    else if (item.type === 'function_call') placeCall(calls.get(String(item.call_id)))
  }
  placeText()
  for (const call of calls.values()) placeCall(call)

  const end = items.findLastIndex(({ type }) => type !== 'reasoning')
  return items.slice(0, end + 1)
}

function callItem({ id, function: { name, arguments: text } }: SentCall): InputItem {
  return { type: 'function_call', call_id: id, name, arguments: text || '{}' }
}

function openaiTools({ tools = [], tool_choice }: ChatBody) {
  if (tools.length === 0) return undefined
  return {
    tools: tools.map(({ function: { name, description, parameters } }) => ({
      type: 'function',
      name,
      ...(description && { description }),
      parameters,
      strict: false,
    })),
    ...(tool_choice && { tool_choice }),
  }
}

function formatOf(format: ChatBody['response_format']) {
  if (!format) return undefined
  return { text: { format: { type: format.type, ...format.json_schema } } }
}
