import { useEffect, useEffectEvent, useState } from 'react'
import type { EngineEvent } from '#packages/contracts'
import { hear, Label, List, Row, when } from '#packages/ui'
import type { TalkEntry } from '../../../engine/types/chats.ts'
import type { TessaryView } from '../../views.ts'
import { type Passed, withPassed } from './passed.ts'

/** What passes between this computer and others while one looks. The engine keeps none of it. */
export function Passing({ view }: { view: TessaryView }) {
  const [passed, setPassed] = useState<readonly Passed[]>([])
  const take = useEffectEvent((events: readonly EngineEvent[] = []) => {
    const entries = events.flatMap((event) => (event.kind === 'talk' ? event.talk : []))
    if (entries.length === 0) return
    setPassed((before) => withPassed(before, entries as unknown as TalkEntry[], view, Date.now()))
  })
  useEffect(() => hear((events) => take(events)), [])
  return (
    <div className="tessary-side">
      <section>
        <Label>Passing now</Label>
        {passed.length > 0 ? (
          <List label="Passing now">
            {passed.map(({ words, times, at }) => (
              <Row
                key={words}
                title={words}
                line={times > 1 ? `${times} times` : undefined}
                note={when(at)}
              />
            ))}
          </List>
        ) : (
          <p className="tessary-quiet">
            {view.connected
              ? 'Nothing since you opened this page.'
              : 'Nothing: this computer isn’t connected.'}
          </p>
        )}
      </section>
      <p className="tessary-quiet">
        What your devices and friends send each other, as it happens. It is sealed on its way, and
        this list is kept nowhere.
      </p>
    </div>
  )
}
