import { useState } from 'react'
import {
  go,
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
import { HOME } from '../places.ts'
import { ChatRows } from './chat-rows.tsx'
import { ChatsWith } from './chats-with.tsx'

/** A new chat, and all that there are: found by words, or by when they last moved. */
export function ChatShelf({ route }: OwnScreenProps) {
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
          onClick={() => go(HOME)}
        />
      </List>
      <div className="chat-find">
        <Search value={typed} onChange={setTyped} placeholder="Find a chat" />
      </div>
      <Loaded reading={reading} doing="Reading your chats">
        {(chats) =>
          words ? (
            <ChatsWith words={words} chats={chats} open={open} />
          ) : (
            <AllChats chats={chats} open={open} />
          )
        }
      </Loaded>
    </>
  )
}

function AllChats({ chats, open }: { chats: readonly ChatSummary[]; open?: string }) {
  const [opened, setOpened] = useState(false)
  const archived = chats.filter((chat) => chat.archived)
  const current = chats.filter((chat) => !chat.archived)
  return (
    <>
      <ChatRows label="Chats" chats={current} open={open} byDay />
      {archived.length > 0 && (
        <details
          className="chat-archived"
          onToggle={({ currentTarget }) => setOpened(currentTarget.open)}
        >
          <summary>
            Archived
            <span>{archived.length}</span>
          </summary>
          {opened && <ChatRows label="Archived" chats={archived} open={open} />}
        </details>
      )}
    </>
  )
}
