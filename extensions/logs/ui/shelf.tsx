import { useState } from 'react'
import { count } from '#packages/contracts'
import {
  Dot,
  Label,
  List,
  Loaded,
  Logo,
  MARKS,
  Mark,
  type OwnScreenProps,
  partsOf,
  Row,
  routeOf,
  Search,
} from '#packages/ui'
import type { LogsToday } from '../engine/today.ts'
import { DayField } from './day-field.tsx'
import { RunsWith } from './runs/runs-with.tsx'
import { useNameOf, useToday } from './views.ts'

/** The days, what failed and what was spent; or the runs that hold some words. */
export function LogsShelf({ route, go }: OwnScreenProps) {
  const [words, setWords] = useState('')
  const reading = useToday()
  return (
    <>
      <div className="logs-find">
        <Search value={words} onChange={setWords} placeholder="Find a run" />
      </div>
      {words.trim() ? (
        <RunsWith words={words.trim()} route={route} go={go} />
      ) : (
        <Loaded reading={reading} doing="Reading today">
          {(today) => <Days today={today} route={route} go={go} />}
        </Loaded>
      )}
    </>
  )
}

function Days(props: { today: LogsToday; route: string; go(route: string): void }) {
  const { today, route, go } = props
  const { summary, earlier, unseen, calls, apps } = today
  const [first = 'today', second] = partsOf(route)
  const nameOf = useNameOf()
  const day = /^\d/.test(first) ? first : ''
  return (
    <>
      <List label="Days">
        <Row
          title="Today"
          count={summary.runs}
          on={first === 'today' && !second}
          onClick={() => go('')}
        />
        <Row
          title="Yesterday"
          count={earlier.yesterday}
          on={first === 'yesterday'}
          onClick={() => go('yesterday')}
        />
        <Row
          title="This week"
          count={earlier.thisWeek}
          on={first === 'week'}
          onClick={() => go('week')}
        />
      </List>
      <DayField day={day} onPick={go} />
      <List label="Sums">
        <Row
          title="New failures"
          mark={<Mark mark={MARKS.WARNING} size={14} />}
          note={unseen > 0 ? <Unopened n={unseen} /> : 'none'}
          on={first === 'unseen'}
          onClick={() => go('unseen')}
        />
        <Row
          title="Failed calls"
          mark={<Mark mark={MARKS.SPARKLES} size={14} />}
          note={calls > 0 ? `${calls} today` : undefined}
          on={first === 'failures'}
          onClick={() => go('failures')}
        />
        <Row
          title="Spending"
          mark={<Mark mark={MARKS.spending} size={14} />}
          on={first === 'spending'}
          onClick={() => go('spending')}
        />
      </List>
      {apps.length > 0 && <Label>Today by workspace</Label>}
      <List label="Today by workspace">
        {apps.map(({ id, runs }) => (
          <Row
            key={id}
            title={nameOf(id)}
            mark={<Logo id={id} size={14} />}
            count={runs}
            on={first === 'today' && second === id}
            onClick={() => go(routeOf('today', id))}
          />
        ))}
      </List>
    </>
  )
}

function Unopened({ n }: { n: number }) {
  return (
    <span className="logs-unopened">
      <Dot tone="bad" />
      <span title={count(n, 'run')}>{n}</span>
    </span>
  )
}
