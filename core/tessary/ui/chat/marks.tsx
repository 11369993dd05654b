import { Drop, List, Row, when } from '#packages/ui'
import type { MessageShown } from '../views.ts'

type MarksShown = NonNullable<MessageShown['marks']>

const LOOKS: Record<MarksShown['look'], string> = { one: 'Sent', two: 'Received', read: 'Read' }

const STATES: Record<MarksShown['rows'][number]['state'], string> = {
  read: 'Read',
  has: 'Received',
  held: 'Waits until a device of theirs is on',
  going: 'On its way',
}

/** How far a message came; pressed, with whom. */
export function Marks(props: {
  marks: MarksShown
  /** In the person’s notes the others are devices of theirs. */
  self: boolean
  isOnline: boolean
}) {
  const { marks, self, isOnline } = props
  const { look, rows } = marks
  const waits = rows.every(({ state }) => state === 'held' || (state === 'going' && !isOnline))
  const label = waits ? 'Waits' : LOOKS[look]
  return (
    <Drop label={`${label}: who has it`} face={<span>{label}</span>}>
      {() => (
        <div className="tessary-marks">
          <List label="Who has it">
            {rows.map(({ id, name, state, at }) => (
              <Row
                key={id}
                title={name}
                line={
                  state === 'going' && !isOnline
                    ? 'Waits until this computer is online'
                    : self && state === 'held'
                      ? 'Waits until it is on'
                      : STATES[state]
                }
                note={at !== undefined && when(at)}
              />
            ))}
          </List>
        </div>
      )}
    </Drop>
  )
}
