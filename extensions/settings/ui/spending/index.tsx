import { dateWords, type EngineEvent, usd } from '#packages/contracts'
import { Btn, Card, Head, Loaded, go as lead, useRead } from '#packages/ui'
import type { SpendingPage } from '../../engine/types.ts'
import { AskAbove } from '../ask-above.tsx'
import { changesPage } from '../page-views.ts'
import { ByApp } from './by-app.tsx'
import { ByProvider } from './by-provider.tsx'

const changesLine = changesPage('spending', 'accounts')

/** Each run that ends may have cost something. */
const changesSpending = (event: EngineEvent) => event.kind === 'run' || changesLine(event)

/** Settings › Spending: what the month cost, where it went, and what is asked first. */
export function Spending() {
  const reading = useRead<SpendingPage>('/settings/spending', changesSpending)
  return (
    <>
      <Head title="Spending">
        <Btn kind="quiet sm" onClick={() => lead('#/logs/spending')}>
          Day by day
        </Btn>
      </Head>
      <Loaded reading={reading} doing="Adding up the month">
        {(page) => (
          <div className="settings-page">
            <header className="settings-sum">
              <b>{usd(page.spent)}</b>
              <p className="settings-quiet">
                since {dateWords(page.month, { day: 'numeric', month: 'long' })}
              </p>
            </header>
            <Card>
              <AskAbove page="spending" askAbove={page.askAbove} onChange={reading.show} />
            </Card>
            <ByApp page={page} />
            <ByProvider page={page} />
          </div>
        )}
      </Loaded>
    </>
  )
}
