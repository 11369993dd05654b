import type { CSSProperties, HTMLAttributes } from 'react'
import { Face } from '#packages/parts/src/message/index.ts'
import type { Land } from './lands.ts'
import { ringAt } from './lands.ts'
import { shorePath } from './map.ts'
import { ringLine, walkRing } from './rings.ts'

/** So much of the water an island is drawn on, from its middle. */
const AROUND = 4.4

/** Somebody’s island, with a hut for each of their devices: a light is on in those that are on. */
export function Island(props: {
  land: Land
  /** How wide the whole map is, in the water’s units. */
  scale: number
  name: string
  pic?: string
  line?: string
  on?: boolean
  devices: readonly { on?: boolean }[]
  /** What moves it; one’s own stays. */
  moving?: HTMLAttributes<HTMLButtonElement>
  onOpen(): void
}) {
  const { land, scale, name, pic, line, on, devices, moving, onOpen } = props
  const side = 2 * AROUND
  return (
    <button
      type="button"
      className="tessary-island"
      style={{ '--side': side / scale } as CSSProperties}
      onClick={onOpen}
      {...moving}
    >
      <svg viewBox={`${-AROUND} ${-AROUND} ${side} ${side}`} aria-hidden>
        <path className="shallow" d={shorePath(land, 0.7)} />
        <path className="land" d={shorePath(land)} />
        {hutsOn(land, devices.length).map(([x, z], at) => (
          <rect
            key={`${x} ${z}`}
            className={devices[at]?.on ? 'hut on' : 'hut'}
            x={x - 0.22}
            y={z - 0.22}
            width={0.44}
            height={0.44}
            rx={0.1}
          />
        ))}
      </svg>
      <span className="tessary-islander">
        <span className={on ? 'tessary-face on' : 'tessary-face'}>
          <Face name={name} pic={pic} size={32} />
        </span>
        <span>{name}</span>
        {line && <small>{line}</small>}
      </span>
    </button>
  )
}

/** Places along the shore, from the side that faces the person; more than have room aren’t drawn. */
function hutsOn({ r, seed = 1 }: Land, count: number): [number, number][] {
  const radius = r * 0.78
  const huts = Array.from({ length: count }, (_, hut) => String(hut))
  const widths = new Map(huts.map((hut) => [hut, 0.7]))
  const ways = walkRing(widths, huts, 0, radius, seed) ?? []
  return ways.map((way) => {
    const angle = ringLine(radius, seed).angleAt(way)
    const far = ringAt(radius, angle, seed)
    return [Math.cos(angle) * far, Math.sin(angle) * far]
  })
}
