import { Fragment, useLayoutEffect, useRef } from 'react'
import { Col, keepEnd } from '#packages/parts/src/chat/index.ts'
import { Btn } from '#packages/ui'
import type { ChatShown } from '../views.ts'
import { Message } from './message.tsx'
import { messageLines } from './message-lines.ts'
import type { TalkAround } from './talk.ts'

export function Messages(props: { opened: ChatShown; talk: TalkAround; onMore(): void }) {
  const { opened, talk, onMore } = props
  const { msgs, earlier } = opened
  const scroller = useRef<HTMLDivElement>(null)
  /** How far what one looks at is from the end, while earlier messages are on their way. */
  const fromEnd = useRef<number>(undefined)
  const first = msgs[0]?.id
  useLayoutEffect(() => (scroller.current ? keepEnd(scroller.current) : undefined), [])
  useLayoutEffect(() => {
    if (!first || !scroller.current || fromEnd.current === undefined) return
    scroller.current.scrollTop = scroller.current.scrollHeight - fromEnd.current
    fromEnd.current = undefined
  }, [first])

  const { id, mine, here } = msgs.at(-1) ?? {}
  const ownWords = mine && here ? id : undefined
  // Whoever writes wants to see it there, also from far above.
  useLayoutEffect(() => {
    if (ownWords && scroller.current) scroller.current.scrollTop = scroller.current.scrollHeight
  }, [ownWords])

  function readMore() {
    const { scrollHeight = 0, scrollTop = 0 } = scroller.current ?? {}
    fromEnd.current = scrollHeight - scrollTop
    onMore()
  }
  return (
    <div ref={scroller} className="tessary-talk">
      <Col>
        {earlier && (
          <Btn kind="quiet sm" onClick={readMore}>
            Earlier messages
          </Btn>
        )}
        {msgs.length === 0 && <p className="tessary-none">Nothing was said yet.</p>}
        {messageLines(msgs).map((line) => (
          <Fragment key={line.message.id}>
            {line.day && <h2 className="tessary-day">{line.day}</h2>}
            <Message line={line} talk={talk} />
          </Fragment>
        ))}
      </Col>
    </div>
  )
}
