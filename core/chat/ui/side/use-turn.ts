import { useRead } from '#packages/ui'
import type { ChatTurnTrace } from '../../engine/trace/read-turns.ts'
import { pathOf } from '../use-chat.ts'

/** One turn read whole: with all that its calls were given, and what its model was sent. */
export function useTurn(chat: string, n: number) {
  return useRead<ChatTurnTrace>(
    `${pathOf(chat)}/turns/${n}`,
    (event) => event.kind === 'app' && event.what === 'turn' && event.id === chat,
  )
}
