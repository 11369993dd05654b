import type { ChatBody } from '#packages/models'
import type { FakeScript } from '../fakes/openai-server.ts'

/**
 * Answers each message by a word in it, whatever else is asked meanwhile: the first answer of its
 * list, then, with the results of what that called, the next.
 */
export function modelByWords(plays: Record<string, FakeScript[]>): FakeScript {
  return (body: ChatBody) => {
    const { messages } = body
    const last = messages.findLastIndex(({ role }) => role === 'user')
    const text = JSON.stringify(messages[last]?.content)
    const [, answers = []] = Object.entries(plays).find(([word]) => text.includes(word)) ?? []
    const round = messages.slice(last).filter(({ role }) => role === 'assistant').length
    const answer = answers[round] ?? { text: 'OK.' }
    return typeof answer === 'function' ? answer(body) : answer
  }
}
