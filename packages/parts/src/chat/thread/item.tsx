import { count } from '#packages/contracts'
import { AskCard, Fix, Logo, PlaceLink, Press, routeOf } from '#packages/ui'
import type { Step, ThreadItem } from '../items.ts'
import { Answer } from './answer.tsx'
import { Change } from './change.tsx'
import { More } from './more.tsx'
import { useAround } from './presses.ts'
import { Reply } from './reply.tsx'
import { Rows } from './rows.tsx'
import { Said } from './said.tsx'
import { Story } from './story.tsx'
import type { TurnItem } from './turns.ts'
import { WorkCard } from './work-card.tsx'

/** One item of a thread, by its kind. */
export function Item({ item, inForce }: Omit<TurnItem, 'key'>) {
  const { made, presses } = useAround()
  switch (item.kind) {
    case 'me':
      return <Said item={item} />
    case 'note':
      return <StepNote step={item.step} />
    case 'folded':
      return <Folded item={item} />
    case 'story':
      return <Story story={item} />
    case 'change':
      return <Change item={item} />
    case 'rows':
      return <Rows rows={item.rows} />
    case 'work':
      return (
        <WorkCard
          work={item.work}
          made={item.work.made.flatMap((id) => made.get(id) ?? [])}
          presses={presses}
        />
      )
    case 'ask':
      return <AskCard ask={item.ask} />
    case 'failed':
      return <Broken item={item} />
    case 'reply':
      return <Answer item={item} />
    case 'space':
      return <SpaceMove item={item} inForce={inForce} />
  }
}

type ItemOf<Kind extends ThreadItem['kind']> = Extract<ThreadItem, { kind: Kind }>

function StepNote({ step: { text, state, app, logo, detail } }: { step: Step }) {
  return (
    <p className={`c-note ${state}`}>
      <Logo id={logo ?? app ?? ''} size={14} />
      <span>
        {text}
        {detail && <small className="c-detail">{detail}</small>}
      </span>
    </p>
  )
}

/** What was summed up to fit the model’s window. */
function Folded({ item: { turns, part, summary } }: { item: ItemOf<'folded'> }) {
  const earlier = turns > 0 ? count(turns, 'earlier turn') : 'What came before'
  return (
    <More label={`${part ? 'This turn so far' : earlier}, summed up for the model`}>
      <Reply>{summary}</Reply>
    </More>
  )
}

function Broken({ item: { anchor, line, fix, again } }: { item: ItemOf<'failed'> }) {
  const { presses } = useAround()
  return (
    <div className="c-broken" data-shown={anchor}>
      <p className="c-wrong">{line}</p>
      <Fix>{fix}</Fix>
      {again && presses.again && (
        <Press kind="sm" label="Ask again" onPress={() => presses.again?.(again)} />
      )}
    </div>
  )
}

function SpaceMove({ item, inForce }: { item: ItemOf<'space'>; inForce?: true }) {
  const { presses } = useAround()
  const { space, did } = item
  return (
    <div className="c-note">
      <Logo id="spaces" size={14} />
      <span>
        <PlaceLink to={`#/${routeOf('spaces', space.id)}`}>{space.name}</PlaceLink>
        {did === 'joined' ? ' is in this chat' : ' left this chat'}
      </span>
      {inForce && presses.leave && (
        <Press kind="quiet sm" label="Take it out" onPress={() => presses.leave?.(space.id)} />
      )}
    </div>
  )
}
