import { type OwnScreenProps, partsOf } from '#packages/ui'
import { useChat } from '../use-chat.ts'
import { MadeHere } from './made-here.tsx'
import { Turns } from './turns.tsx'

/** What the open chat made; then, while the person keeps it open, what happened in each turn. */
export function ChatSide({ route }: OwnScreenProps) {
  const [id] = partsOf(route)
  const { view: chat } = useChat(id)
  if (!chat || (chat.made.length === 0 && !chat.inspector)) return null
  return (
    <>
      {chat.made.length > 0 && <MadeHere things={chat.made} />}
      {chat.inspector && <Turns chat={chat} />}
    </>
  )
}
