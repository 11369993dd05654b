import { type CSSProperties, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { MARKS, Mark } from '#packages/ui'
import { nameOf } from '../people/talks.ts'
import { ADD, placeOfTab } from '../places.ts'
import type { Friend, TessaryView } from '../views.ts'
import { flatAt, isPlot, type Place } from './flat.ts'
import { Island } from './island.tsx'
import { landOn } from './lands.ts'
import { type Frame, frameOf, shorePath, YOURS } from './map.ts'
import { nextPlot } from './plots.ts'
import { shoalsOn } from './shoals-on.ts'
import { useMoving } from './use-moving.ts'

/** The person’s island, their friends’ around it, and the places that invites are kept for. */
export function WaterMap({ view, go }: { view: TessaryView; go(route: string): void }) {
  const { friends, invites, handle, device, macs, phones } = view
  const islands = friends.flatMap((friend) =>
    isPlot(friend.plot) ? { friend, plot: friend.plot } : [],
  )
  const waiting = invites.flatMap(({ next }) => next ?? [])
  const plots = [...islands.map(({ plot }) => plot), ...waiting]
  const free = nextPlot(plots)
  const frame = frameOf([...plots, free].map(flatAt))
  const moving = useMoving(frame, plots)
  const { x, z, wide, high } = frame
  const sea = useRef<HTMLDivElement>(null)
  // One’s own island is in the middle at first.
  const center = useEffectEvent((box: HTMLDivElement) => {
    box.scrollTo(
      (-x / wide) * box.scrollWidth - box.clientWidth / 2,
      (-z / high) * box.scrollHeight - box.clientHeight / 2,
    )
  })
  useLayoutEffect(() => {
    if (sea.current) center(sea.current)
  }, [])

  return (
    <div ref={sea} className="tessary-sea">
      <div
        ref={moving.water}
        className="tessary-water"
        style={{ '--wide': wide, '--high': high } as CSSProperties}
      >
        <svg viewBox={`${x} ${z} ${wide} ${high}`} aria-hidden>
          {shoalsOn(view.groups, islands).map(({ id, places: [first, ...others] }) => (
            <path
              key={id}
              className="shoal"
              d={others.map((place) => `M${first} L${place}`).join('')}
            />
          ))}
          {[...waiting, free].map((plot) => (
            <path
              key={plot}
              className="yet"
              d={shorePath(landOn(plot), -0.5)}
              transform={`translate(${flatAt(plot)})`}
            />
          ))}
          {moving.target !== undefined && (
            <path
              className="target"
              d={shorePath(landOn(moving.target))}
              transform={`translate(${flatAt(moving.target)})`}
            />
          )}
        </svg>
        <ul aria-label="Your water">
          <li style={placeIn(frame, [0, 0])}>
            <Island
              land={YOURS}
              scale={frame.wide}
              name="You"
              line={`@${handle}`}
              devices={[{ on: device !== null }, ...macs, ...phones]}
              onOpen={() => go(placeOfTab('self'))}
            />
          </li>
          {islands.map(({ friend, plot }) => (
            <li
              key={friend.handle}
              style={placeIn(frame, moving.placeOf(friend.handle) ?? flatAt(plot))}
            >
              <Island
                land={landOn(plot)}
                scale={frame.wide}
                name={nameOf(friend)}
                pic={friend.pic}
                line={islandLine(friend)}
                on={friend.on}
                devices={friend.devices}
                moving={moving.pressesFor(friend.handle, plot)}
                onOpen={() => go(placeOfTab(`friend:${friend.handle}`))}
              />
            </li>
          ))}
          <li style={placeIn(frame, flatAt(free))}>
            <button type="button" className="tessary-yet" onClick={() => go(`${ADD}/${free}`)}>
              <Mark mark={MARKS.PLUS} size={14} />
              Invite somebody
            </button>
          </li>
          {waiting.map((plot) => (
            <li key={plot} style={placeIn(frame, flatAt(plot))}>
              <button type="button" className="tessary-yet" onClick={() => go(ADD)}>
                An invite waits
              </button>
            </li>
          ))}
        </ul>
      </div>
    </div>
  )
}

function placeIn({ x, z, wide, high }: Frame, [px, pz]: Place): CSSProperties {
  return { left: `${((px - x) / wide) * 100}%`, top: `${((pz - z) / high) * 100}%` }
}

function islandLine({ state, left }: Friend): string | undefined {
  if (left) return 'left The Tessary'
  return state === 'sent' ? 'hasn’t answered yet' : undefined
}
