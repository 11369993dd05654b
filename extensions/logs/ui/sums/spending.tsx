import { useState } from 'react'
import { usd } from '#packages/contracts'
import { Btn, Head, Label, List, Loaded, go as lead, Progress, Seg } from '#packages/ui'
import type { MonthSpend } from '../../engine/spending.ts'
import { RunRow } from '../runs/run-row.tsx'
import { placeOfRun } from '../views.ts'
import { SumBars } from './sum-bars.tsx'
import { PERIODS, type Period, useSums } from './use-sums.ts'

/** What was spent by day, workspace and model, the dearest runs, and the month against its limit. */
export function Spending({ go }: { go(route: string): void }) {
  const [period, setPeriod] = useState<Period>('7 days')
  const reading = useSums(period)
  return (
    <>
      <Head title="Spending">
        <Btn kind="quiet sm" onClick={() => lead('#/settings/spending')}>
          Limits
        </Btn>
      </Head>
      <Loaded reading={reading} doing="Adding up what was spent">
        {({ total, month, days, apps, models, top }) => (
          <div className="logs-page narrow">
            <header className="logs-sum">
              <div>
                <b>{usd(total)}</b>
                <Month month={month} />
              </div>
              <Seg
                label="Period"
                value={period}
                options={PERIODS}
                onChange={(to) => setPeriod(to)}
              />
            </header>
            {period !== 'today' && <SumBars label="By day" sums={days} whole={total} />}
            <SumBars label="By workspace" sums={apps} whole={total} />
            <SumBars label="By model" sums={models} whole={total} />
            {top.length > 0 && (
              <section>
                <Label>The dearest</Label>
                <List label="The dearest">
                  {top.map((run) => (
                    <RunRow key={run.id} run={run} onPick={() => go(placeOfRun(run.id))} />
                  ))}
                </List>
              </section>
            )}
          </div>
        )}
      </Loaded>
    </>
  )
}

function Month({ month: { spent, limit, none } }: { month: MonthSpend }) {
  const against = none
    ? ', without a limit'
    : limit === null
      ? '. Its limit isn’t known until a provider tells what is left'
      : ` of ${usd(limit)}`
  return (
    <>
      <p className="logs-quiet">{`This month: ${usd(spent)}${against}`}</p>
      {limit !== null && <Progress part={limit > 0 ? spent / limit : 1} label="This month" />}
    </>
  )
}
