import { Fragment, useLayoutEffect, useRef, useState } from 'react'
import { Col, keepEnd } from '#packages/parts/src/chat/index.ts'
import { Btn } from '#packages/ui'
import type { MessageShown } from '../views.ts'
import { Message } from './message.tsx'
import { messageLines } from './message-lines.ts'
import type { TalkAround } from './talk.ts'

/** As many are drawn at first, and more with each press: a chat of years has thousands. */
const PAGE = 150

export function Messages(props: { messages: readonly MessageShown[]; talk: TalkAround }) {
  const { messages, talk } = props
  const scroller = useRef<HTMLDivElement>(null)
  const [most, setMost] = useState(PAGE)
  useLayoutEffect(() => (scroller.current ? keepEnd(scroller.current) : undefined), [])
  return (
    <div ref={scroller} className="tessary-talk">
      <Col>
        {messages.length > most && (
          <Btn kind="quiet sm" onClick={() => setMost(most + PAGE)}>
            Earlier messages
          </Btn>
        )}
        {messages.length === 0 && <p className="tessary-none">Nothing was said yet.</p>}
        {messageLines(messages.slice(-most)).map((line) => (
          <Fragment key={line.message.id}>
            {line.day && <h2 className="tessary-day">{line.day}</h2>}
            <Message line={line} talk={talk} />
          </Fragment>
        ))}
      </Col>
    </div>
  )
}
