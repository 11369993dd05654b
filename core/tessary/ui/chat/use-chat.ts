import { useEffect, useEffectEvent, useState } from 'react'
import { type Reading, say, useRead } from '#packages/ui'
import { type ChatShown, changesPeople } from '../views.ts'
import { chatPath, chatPresses } from './chat-presses.ts'

/** As many are read at first, and more with each press: a chat of years has thousands. */
const PAGE = 150

/** The last messages of a chat, earlier ones as they are asked for, and what can be done in it. */
export function useChat(chat: string) {
  const [last, setLast] = useState(PAGE)
  const [from, setFrom] = useState<string>()
  const query = `?last=${last}${from ? `&from=${from}` : ''}`
  const reading = useRead<ChatShown>(chatPath(chat) + query, changesPeople)
  // What is there stays until more of it has come.
  const [before, setBefore] = useState<ChatShown>()
  const { view = before } = reading
  if (view !== before) setBefore(view)

  const [sought, setSought] = useState<string>()
  const isRead = reading.view !== undefined
  const reach = useEffectEvent((id: string) => {
    setSought(undefined)
    if (!scrollTo(id)) say({ line: 'That message isn’t on this device any more.' })
  })
  useEffect(() => {
    if (!sought || !isRead) return
    // The thread keeps to its end until it has its new height.
    const later = setTimeout(() => reach(sought), 100)
    return () => clearTimeout(later)
  }, [sought, isRead])

  return {
    reading: { ...reading, view } satisfies Reading<ChatShown>,
    presses: chatPresses(chat, query, reading),
    more: () => setLast(last + PAGE),
    /** Shows a message that another one answers. */
    seek(id: string) {
      if (scrollTo(id)) return
      setFrom(id)
      setSought(id)
    },
  }
}

function scrollTo(id: string): boolean {
  const message = document.getElementById(`tessary-${id}`)
  message?.scrollIntoView({ block: 'center' })
  return message !== null
}
