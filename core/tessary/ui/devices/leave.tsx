import { useState } from 'react'
import { Btn, Card, Sure } from '#packages/ui'
import { pressesOf, type TessaryView, useTessary } from '../views.ts'

/** This computer leaves the person’s list; the last one takes the handle with it. */
export function Leave({ view }: { view: TessaryView }) {
  const press = pressesOf(useTessary())
  const [isAsking, setIsAsking] = useState(false)
  const { handle, leave, removed, deleted } = view
  // Off the list already, it only forgets what is here.
  const isOff = removed !== undefined || deleted === true
  const ends = leave?.last === true && !isOff
  const yes = ends ? 'Delete' : 'Leave'
  return (
    <Card title={ends ? `Delete @${handle}` : `Leave @${handle}`}>
      <p className="tessary-quiet">
        {ends
          ? 'This is your last computer on the list, so your handle goes with it.'
          : isOff
            ? 'This computer forgets your people and chats. Then it can take a handle again.'
            : 'This computer leaves your list. Your handle stays on your other computers.'}
      </p>
      <div className="tessary-row">
        <Btn onClick={() => setIsAsking(true)}>{yes}…</Btn>
      </div>
      {isAsking && (
        <Sure
          title={ends ? `Delete @${handle}?` : `Leave @${handle} on this computer?`}
          yes={yes}
          onYes={() => press(['leave'], { end: ends })}
          onClose={() => setIsAsking(false)}
        >
          <p className="tessary-plain">
            {ends &&
              `Your friends and groups are told, your phones are signed out, and somebody else can take @${handle}. `}
            People, groups and chats are forgotten on this computer
            {ends ? ', and nothing brings them back.' : '. Your other devices keep them.'}
          </p>
        </Sure>
      )}
    </Card>
  )
}
