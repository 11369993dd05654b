import { assemble, toLlm } from '#packages/agent'
import type { Caller } from '#packages/contracts'
import { namesOf } from '#packages/engine'
import { runBeside } from '#packages/functions'
import { deviceOfThread } from '../chats/devices.ts'
import { FOR_AGENT, seesPictures } from '../models/chat-model.ts'
import type { LoopParts } from './exchange.ts'

/** Fills the engine’s slots through which other apps ask about the chat that a call is for. */
export function fillHooks({ e, chats, record }: LoopParts) {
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
  e.hooks.answer = async (caller, question, { app, run }) => {
    const chat = chatOf(caller)
    if (!chat?.model) return undefined
    const { id, model, effort } = chat
    try {
      const messages = [
        ...assemble(answerWords(app), record.live(id)),
        { role: 'user' as const, content: `${app} asks: ${question}` },
      ]
      const { text } = await e.llm.chat({
        model,
        effort,
        messages: await toLlm(messages, { sees: seesPictures(e, model) }),
        for: FOR_AGENT,
        run: runBeside(chats.exchangeRuns(id).at(-1)?.run ?? run, e),
      })
      const answer = text.trim()
      if (!answer || /^unknown\b/i.test(answer) || !chats.get(id)) return undefined
      const name = namesOf(e).nameOf(app) ?? app
      record.add({ kind: 'note', chat: id, text: `Answered ${name} for you: ${answer}` })
      chats.changed(id)
      return answer
    } catch {
      return undefined
    }
  }
}

function answerWords(app: string) {
  return `You answer a question from ${app} on behalf of the person, using only what this chat says. Answer in one short line with just the answer. If the chat does not say, reply exactly UNKNOWN.`
}
