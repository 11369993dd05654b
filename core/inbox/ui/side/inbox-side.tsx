import { MARKS, MarkBtn, type OwnScreenProps, partsOf, Screen } from '#packages/ui'
import { useAbout } from './use-about.ts'

/** The chat about the open message, once the person asked something about it. */
export function InboxSide({ route }: OwnScreenProps) {
  const [first, id] = partsOf(route)
  const { chat, close } = useAbout(first === 'item' || first === 'items' ? id : undefined)
  if (!chat) return null
  return (
    <section className="inbox-about" aria-label="About this message">
      <header>
        <b>About this message</b>
        <a href={`#/chat/${encodeURIComponent(chat)}`}>Open in Chat</a>
        <MarkBtn mark={MARKS.CLOSE} label="Close" onClick={close} />
      </header>
      <Screen id="chat" route={encodeURIComponent(chat)} />
    </section>
  )
}
