import { openaiServer } from '../fakes/openai-server.ts'
import { scratchHome, settle } from '../running-engine.ts'
import { windowEngine } from './window-engine.ts'

interface ChatView {
  id: string
  state: string
}

export const MODEL = '@my-box/org/tiny'

/** An engine whose person has done something of everything. */
export async function playedHome() {
  const model = await openaiServer()
  const home = scratchHome()
  await settle(home, (e) =>
    e.models.providers.connect('address', { address: model.address, name: 'My Box' }),
  )
  const engine = await windowEngine(home)

  async function chat(text: string, ...answers: Parameters<typeof model.script>) {
    model.script(...answers)
    const { chat } = await engine.ask<{ chat: ChatView }>('POST /requests', { text, model: MODEL })
    return engine.when<ChatView>(`/chats/${chat.id}`, ({ state }) => state !== 'working')
  }
  await chat('What should I plant in March?', { text: 'Peas, **spinach** and radishes.' })

  return {
    engine,
    model,
    async close() {
      await engine.stop()
      await model.close()
    },
  }
}
