import { Fork, Logo, MARKS, MarkBtn, Pill, PlaceLink, Pulse, usd, useReach } from '#packages/ui'
import type { MadeItem, Work } from '../items.ts'
import type { ThreadPresses } from './presses.ts'
import { readStage } from './stage.ts'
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
  const { id, app, title, state, waiting, folded, started, secs, cost, now, next, open } = work
  const { go } = useReach()
  const time = useSecs(state === 'working' ? started : undefined, secs)
  const things = made.filter((thing) => work.made.includes(thing.id))
  const stage = readStage(work.stage)
  const facts = factsOfWork(work, stage).join(' · ')
  const body = (
    <>
      {facts && <p className="c-work-facts">{facts}</p>}
      <WorkBody work={work} stage={stage} things={things} presses={presses} />
    </>
  )

  if (folded) {
    const ends = [time, cost ? usd(cost) : undefined].filter((fact) => fact !== undefined)
    return (
      <div data-shown={id}>
        <Fork title={title} state={state} facts={ends}>
          {body}
          <PlaceLink to={open} className="c-link">
            Open
          </PlaceLink>
        </Fork>
      </div>
    )
  }
  return (
    <section className={`c-work ${state}`} aria-label={title} data-shown={id}>
      <header>
        {app && <Logo id={app} />}
        <h3>{title}</h3>
        {waiting && <Pill tone="warn">waits for you</Pill>}
        <small className="c-work-time">
          <span className="c-work-state">{state}</span> · {time}
        </small>
        {open && <MarkBtn mark={MARKS.OPEN} label="Open" onClick={() => go(open)} />}
      </header>
      {state === 'working' && now && (
        <p className="c-work-now">
          <Pulse>{now}</Pulse>
          {next && <small>{next}</small>}
        </p>
      )}
      {body}
    </section>
  )
}
