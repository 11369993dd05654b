import { useState } from 'react'
import {
  List,
  Loaded,
  MARKS,
  Mark,
  type OwnScreenProps,
  partsOf,
  Row,
  Search,
  useRead,
} from '#packages/ui'
import type { ChatSummary } from '../../engine/chats/summaries.ts'
import { changesChats } from '../changes.ts'
import { ChatRows, type RowsPlace } from './chat-rows.tsx'
import { ChatsWith } from './chats-with.tsx'
import { groupChats } from './group-chats.ts'

/** A new chat, and all that there are: found by words, or by when they last moved. */
export function ChatShelf({ route, go }: OwnScreenProps) {
  const [open] = partsOf(route)
  const [typed, setTyped] = useState('')
  const words = typed.trim()
  const reading = useRead<ChatSummary[]>('/chats', changesChats)
  return (
    <>
      <List>
        <Row
          title="New chat"
          mark={<Mark mark={MARKS.PLUS} size={14} />}
          on={open === undefined}
          onClick={() => go('')}
        />
      </List>
      <div className="chat-find">
        <Search value={typed} onChange={setTyped} placeholder="Find a chat" />
      </div>
      <Loaded reading={reading} doing="Reading your chats">
        {(chats) =>
          words ? (
            <ChatsWith words={words} chats={chats} open={open} go={go} />
          ) : (
            <AllChats chats={chats} open={open} go={go} />
          )
        }
      </Loaded>
    </>
  )
}

function AllChats({ chats, ...place }: RowsPlace & { chats: readonly ChatSummary[] }) {
  const archived = chats.filter((chat) => chat.archived)
  const current = chats.filter((chat) => !chat.archived)
  return (
    <>
      <ChatRows label="Chats" groups={groupChats(current)} {...place} />
      {archived.length > 0 && (
        <details className="chat-archived">
          <summary>
            Archived
            <span>{archived.length}</span>
          </summary>
          <ChatRows label="Archived" groups={[['', archived]]} {...place} />
        </details>
      )}
    </>
  )
}
