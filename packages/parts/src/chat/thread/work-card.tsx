import { Fork, Logo, Pill, Pulse, usd } from '#packages/ui'
import type { MadeItem, Work } from '../items.ts'
import type { ThreadPresses } from './presses.ts'
import { useSecs } from './use-secs.ts'
import { WorkBody } from './work-body.tsx'
import { factsOfWork } from './work-words.ts'

/** Work that an app does, drawn from its fields alone. */
export function WorkCard(props: {
  work: Work
  /** What the thread made: the card shows those that its work names. */
  made?: readonly MadeItem[]
  presses?: Pick<ThreadPresses, 'act' | 'stop' | 'play'>
}) {
  const { work, made = [], presses = {} } = props
  const { id, app, title, state, waiting, folded, started, secs, cost } = work
  const time = useSecs(state === 'working' ? started : undefined, secs)
  const things = made.filter((thing) => work.made.includes(thing.id))
  const body = <WorkBody work={work} things={things} presses={presses} />

  if (folded) {
    const facts = [time, cost ? usd(cost) : undefined].filter((fact) => fact !== undefined)
    return (
      <div data-shown={id}>
        <Fork title={title} state={state} facts={facts}>
          {body}
        </Fork>
      </div>
    )
  }
  return (
    <section className={`c-work ${state}`} aria-label={title} data-shown={id}>
      <header>
        <Logo id={app} />
        <h3>{title}</h3>
        {waiting && <Pill tone="warn">waits for you</Pill>}
        <small>
          {state} · {time}
        </small>
      </header>
      {state === 'working' && work.now && (
        <p className="c-work-now">
          <Pulse>{work.now}</Pulse>
          {work.next && <small>{work.next}</small>}
        </p>
      )}
      <p className="c-work-facts">{factsOfWork(work).join(' · ')}</p>
      {body}
    </section>
  )
}
