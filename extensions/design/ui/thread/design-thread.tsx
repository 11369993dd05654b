import { useEffect, useRef } from 'react'
import { keepEnd } from '#packages/parts/src/chat/index.ts'
import { Loaded } from '#packages/ui'
import { useThread } from '../views.ts'
import { TurnItem } from './turn-item.tsx'
import { VersionLine } from './version-line.tsx'

/** What was asked of a design, what was done, checked and said. */
export function DesignThread({ id }: { id: string }) {
  const reading = useThread(id)
  const list = useRef<HTMLOListElement>(null)
  const isRead = reading.view !== undefined
  useEffect(() => {
    const scroller = list.current?.closest<HTMLElement>('.w-side')
    if (isRead && scroller) return keepEnd(scroller)
  }, [isRead])
  return (
    <Loaded reading={reading} doing="Reading the thread">
      {(thread) =>
        thread && thread.items.length > 0 ? (
          <ol ref={list} className="design-thread">
            {thread.items.map((item) => (
              <li key={item.kind === 'turn' ? item.id : `${item.kind} ${item.at}`}>
                {item.kind === 'turn' && <TurnItem design={id} turn={item} />}
                {item.kind === 'version' && <VersionLine version={item} />}
                {item.kind === 'line' &&
                  (item.open ? <a href={item.open}>{item.text}</a> : <p>{item.text}</p>)}
              </li>
            ))}
          </ol>
        ) : (
          <p className="design-quiet">Nothing was asked yet.</p>
        )
      }
    </Loaded>
  )
}
