import { count } from '#packages/contracts'
import { Dot, Pulse, when } from '#packages/ui'
import type { SpaceView } from '../../engine/types.ts'
import { Planet } from '../planet/planet.tsx'
import { Lots } from './lots.tsx'

/** A space as its planet, with what it holds. */
export function SpaceTile(props: { space: SpaceView; at: number; onOpen(): void }) {
  const { space, at, onOpen } = props
  const { name, topic, seed, lots, automations, working, fresh, away, last } = space
  return (
    <button type="button" className="spaces-tile" onClick={onOpen}>
      <Planet seed={seed} size={104} at={at} />
      <b title={name}>{name}</b>
      {topic && <p title={topic}>{topic}</p>}
      <Lots lots={lots} />
      <small>
        {working && <Pulse>at work</Pulse>}
        {fresh && !working && (
          <span className="spaces-new">
            <Dot tone="ink" /> new
          </span>
        )}
        {away && <span className="spaces-waits">folder away</span>}
        {automations > 0 && <span>{count(automations, 'automation')}</span>}
        <span>{when(last)}</span>
      </small>
    </button>
  )
}
