import { useEffect, useEffectEvent, useLayoutEffect } from 'react'
import type { ReplyItem, Writing } from '#packages/parts/src/chat/index.ts'
import { useRead } from '#packages/ui'
import type { ChatItem } from '../../engine/view/types.ts'
import { isMoreWords } from '../changes.ts'
import { pathOf } from '../use-chat.ts'

/**
 * Reads on in the reply that is being written. Of a long chat this alone is read, and drawn, again
 * with every few words.
 */
export function ReadOn(props: {
  chat: string
  /** As the chat tells it. */
  reply: ReplyItem & { turn?: number }
  writing: Writing
  /** What is written isn’t what the chat ended with: it has gone on. */
  onOther(): void
}) {
  const { chat, reply, writing, onOther } = props
  const { view: draft } = useRead<ChatItem | null>(`${pathOf(chat)}/draft`, (event) =>
    isMoreWords(chat, event),
  )
  // What was last read may be of the turn before.
  const isSame = draft?.kind === 'reply' && draft.turn === reply.turn
  const longer = isSame && draft.markdown.startsWith(reply.markdown) ? draft : undefined

  useLayoutEffect(() => writing.set(longer), [writing, longer])
  useLayoutEffect(() => () => writing.set(undefined), [writing])

  const lookAgain = useEffectEvent(() => {
    if (!longer) onOther()
  })
  useEffect(() => {
    if (draft !== undefined) lookAgain()
  }, [draft])
  return null
}
