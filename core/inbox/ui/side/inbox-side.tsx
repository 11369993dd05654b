import { useEffect, useRef } from 'react'
import { MARKS, MarkBtn, type OwnScreenProps, partsOf, Screen } from '#packages/ui'
import { useAbout } from './use-about.ts'

/** The chat about the open message, once the person asked something about it. */
export function InboxSide({ route }: OwnScreenProps) {
  const [first, id] = partsOf(route)
  const item = first === 'item' || first === 'items' ? id : undefined
  const { chat, close } = useAbout(item)

  // Whoever has just asked goes on here; whoever comes back to the message stays on it.
  const box = useRef<HTMLElement>(null)
  const last = useRef({ item, chat })
  useEffect(() => {
    const before = last.current
    last.current = { item, chat }
    if (chat && !before.chat && before.item === item) box.current?.focus()
  }, [item, chat])
  if (!chat) return null
  return (
    <section ref={box} className="inbox-about" aria-label="About this message" tabIndex={-1}>
      <header>
        <b>About this message</b>
        <a href={`#/chat/${encodeURIComponent(chat)}`}>Open in Chat</a>
        <MarkBtn mark={MARKS.CLOSE} label="Close" onClick={close} />
      </header>
      <Screen id="chat" route={encodeURIComponent(chat)} />
    </section>
  )
}
