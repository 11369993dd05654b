import type { ChatView } from './types.ts'

/** What was said in a chat. Other apps part it into turns at "person:" and "assistant:". */
export function chatText({ items }: Pick<ChatView, 'items'>, part: 'all' | 'reply' = 'all') {
  const lines = items.flatMap((item) => {
    if (item.kind === 'me' && part === 'all') return `person: ${item.text}`
    if (item.kind !== 'reply') return []
    const { paras, list = [], after = [] } = item
    return `assistant: ${[...paras, ...list.map((line) => `- ${line}`), ...after].join('\n')}`
  })
  return (part === 'reply' ? lines.slice(-1) : lines).join('\n\n')
}
