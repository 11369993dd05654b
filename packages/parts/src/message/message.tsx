import type { ReactNode } from 'react'
import type { ShownAttachment } from '#packages/engine'
import { when } from '#packages/ui'
import { Carried } from './carried.tsx'
import { Face } from './face.tsx'
import { Words } from './words.tsx'

export interface Person {
  name: string
  pic?: string
  /** The person at this window. */
  you?: boolean
}

export interface MessageShown {
  who: Person
  at: number
  text: string
  attachments?: readonly ShownAttachment[]
  /** The person hasn’t seen it. */
  fresh?: boolean
}

/** One message of a conversation: who, when, the words and what it carries. */
export function Message(props: {
  message: MessageShown
  /** Quiet words after the name, such as an address. */
  note?: ReactNode
  /** Under the words, such as reactions. */
  children?: ReactNode
}) {
  const { message, note, children } = props
  const { who, at, text, attachments, fresh } = message
  return (
    <article className={fresh ? 'p-message fresh' : 'p-message'}>
      <Face name={who.name} pic={who.pic} size={28} />
      <header>
        <b>{who.you ? 'You' : who.name}</b>
        {note && <span className="p-message-note">{note}</span>}
        {fresh && <span className="p-message-new">New</span>}
        <time dateTime={new Date(at).toISOString()} title={new Date(at).toLocaleString()}>
          {when(at)}
        </time>
      </header>
      <div className="p-message-body">
        {text.trim() && <Words text={text} />}
        <Carried attachments={attachments} />
        {children}
      </div>
    </article>
  )
}
