import { Card, Head, List, Loaded, MARKS, Mark, Row, useRead } from '#packages/ui'
import type { AskingPage } from '../../engine/types.ts'
import { AskAbove } from '../ask-above.tsx'
import { changesPage } from '../page-views.ts'
import { StandingYeses } from './standing-yeses.tsx'

const changesAsking = changesPage('asking', 'spending')

/** What is asked however small it is, when the person hasn’t pressed it themselves. */
const ALWAYS = [
  { mark: MARKS.SEND, title: 'Sending a message or posting in your name' },
  { mark: MARKS.TRASH, title: 'Deleting what can’t come back' },
  { mark: MARKS.spending, title: 'Changing what may be spent' },
]

/** Settings › Asking first: what waits for a yes, and which yes stands. */
export function Asking() {
  const reading = useRead<AskingPage>('/settings/asking', changesAsking)
  return (
    <>
      <Head title="Asking first" />
      <Loaded reading={reading} doing="Reading what is asked">
        {({ askAbove }) => (
          <div className="settings-page">
            <Card title="What costs money">
              <AskAbove page="asking" askAbove={askAbove} onChange={reading.show} />
            </Card>
            <Card title="Always asked">
              <List label="Always asked">
                {ALWAYS.map(({ mark, title }) => (
                  <Row key={title} mark={<Mark mark={mark} />} title={title} />
                ))}
              </List>
            </Card>
            <StandingYeses />
            <p className="settings-quiet">
              An automation that you approved does what you approved, and doesn’t ask each time.
            </p>
          </div>
        )}
      </Loaded>
    </>
  )
}
