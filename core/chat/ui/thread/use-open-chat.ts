import { useEffect, useEffectEvent, useMemo } from 'react'
import { bringMarkdown, type Reading, useRead } from '#packages/ui'
import type { ChatItem, ChatView } from '../../engine/view/types.ts'
import { isMoreWords, liveReplyOf } from '../changes.ts'
import { pathOf, useChat } from '../use-chat.ts'

/**
 * An open chat with the reply that is being written. Of a long chat this alone is read again with
 * every few words.
 */
export function useOpenChat(id: string): Reading<ChatView | null> {
  const reading = useChat(id)
  useEffect(bringMarkdown, [])
  const live = liveReplyOf(reading.view)
  const { view: draft } = useRead<ChatItem | null>(live && `${pathOf(id)}/draft`, (event) =>
    isMoreWords(id, event),
  )
  const longer =
    live && draft?.kind === 'reply' && draft.markdown.startsWith(live.markdown) ? draft : undefined

  const lookAgain = useEffectEvent(() => {
    if (live && !longer) reading.again()
  })
  useEffect(() => {
    // What is written now isn’t what the chat ended with: it has gone on.
    if (draft !== undefined) lookAgain()
  }, [draft])

  return useMemo(() => {
    const { view } = reading
    return view && longer
      ? { ...reading, view: { ...view, items: view.items.with(-1, longer) } }
      : reading
  }, [reading, longer])
}
