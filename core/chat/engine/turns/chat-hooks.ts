import { assemble } from '#packages/agent'
import type { Caller } from '#packages/contracts'
import { deviceOfThread } from '../chats/devices.ts'
import { namesOf } from '../words/app-names.ts'
import type { LoopParts } from './exchange.ts'

/** Fills the engine’s slots through which other apps ask about the chat that a call is for. */
export function fillHooks({ e, chats, record, providers }: LoopParts) {
  const chatOf = ({ chat }: Caller) => (chat ? chats.get(chat) : undefined)

  e.hooks.describe = (caller) => {
    const chat = chatOf(caller)
    return chat && `your chat “${chat.full ?? chat.title}”`
  }

  e.hooks.where = async (caller) => {
    const chat = chatOf(caller)
    return chat && deviceOfThread(chat, await chats.devices.load())?.name
  }

  /** Without an answer the person is asked, so no failure leaves it. */
  e.hooks.answer = async (caller, question, { app }) => {
    const chat = chatOf(caller)
    if (!chat?.model) return undefined
    try {
      const { text, cost } = await providers.chat({
        model: chat.model,
        ...(chat.effort ? { effort: chat.effort } : {}),
        messages: [
          ...assemble(answerWords(app), record.live(chat.id)),
          { role: 'user', content: `${app} asks: ${question}` },
        ],
        tools: [],
      })
      const run = chats.exchangeRuns(chat.id).at(-1)?.run
      if (cost && run) e.runs.cost(run, cost)
      const answer = text.trim()
      if (!answer || /^unknown\b/i.test(answer) || !chats.get(chat.id)) return undefined
      const name = namesOf(e).nameOf(app) ?? app
      record.add({ kind: 'note', chat: chat.id, text: `Answered ${name} for you: ${answer}` })
      chats.changed(chat.id)
      return answer
    } catch {
      return undefined
    }
  }
}

function answerWords(app: string) {
  return `You answer a question from ${app} on behalf of the person, using only what this chat says. Answer in one short line with just the answer. If the chat does not say, reply exactly UNKNOWN.`
}
