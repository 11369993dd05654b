import { Label, Loaded, useRead } from '#packages/ui'
import type { ChatTurnTrace } from '../../engine/trace/read-turns.ts'
import type { ChatView } from '../../engine/view/types.ts'
import { changesTurns } from '../changes.ts'
import { pathOf } from '../use-chat.ts'
import { Turn } from './turn.tsx'

/** What happened in each turn of a chat, the latest first. */
export function Turns({ chat }: { chat: ChatView }) {
  const path = `${pathOf(chat.id)}/turns`
  const reading = useRead<ChatTurnTrace[]>(path, changesTurns(chat.id, chat))
  return (
    <section className="chat-turns">
      <Loaded reading={reading} doing="Reading the turns">
        {(turns) => (
          <>
            <Label aside={turns.length}>Turns</Label>
            {turns.toReversed().map((turn, at) => (
              <Turn key={turn.n} turn={turn} chat={chat} isLast={at === 0} />
            ))}
          </>
        )}
      </Loaded>
    </section>
  )
}
