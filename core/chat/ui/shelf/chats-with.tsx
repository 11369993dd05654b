import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { problemOf } from '#packages/contracts'
import { call, Failed, Pulse, useRested } from '#packages/ui'
import type { ChatSummary } from '../../engine/chats/summaries.ts'
import { ChatRows } from './chat-rows.tsx'

/** The chats that hold all of the words, in their title or in what was said. */
export function ChatsWith(props: { words: string; chats: readonly ChatSummary[]; open?: string }) {
  const { words, chats, open } = props
  const rested = useRested(words)
  const { data: ids, error } = useQuery({
    queryKey: ['chats with', rested],
    queryFn: () => chatsWith(rested),
    placeholderData: keepPreviousData,
    // What is said meanwhile may hold them too.
    gcTime: 0,
  })
  if (error) return <Failed problem={problemOf(error)} />
  if (!ids) return <Pulse>Looking through your chats</Pulse>
  const hits = ids.flatMap((id) => chats.find((chat) => chat.id === id) ?? [])
  if (hits.length === 0) return <p className="chat-none">No chat with these words.</p>
  return <ChatRows label="Chats with these words" chats={hits} open={open} />
}

async function chatsWith(words: string): Promise<string[]> {
  const { data } = await call('chat.search', { words })
  return (data as { chat: string }[]).map(({ chat }) => chat)
}
