import { memo, useDeferredValue, useId } from 'react'
import { spaceColour } from '#packages/parts/src/space-chip/index.ts'
import { circle, planetLook } from './planet-look.ts'

/** So many stand in sight when a list opens. */
const IN_SIGHT = 24

/** The picture of a space. It tells nothing that its name beside it doesn’t. */
export const Planet = memo(function Planet(props: {
  seed: string
  size: number
  /** Its place in a list. Far down it is drawn once the list stands there. */
  at?: number
}) {
  const { seed, size, at = 0 } = props
  const isDrawn = useDeferredValue(true, at < IN_SIGHT)
  return (
    <svg
      className="spaces-planet"
      viewBox="0 0 100 100"
      width={size}
      height={size}
      style={{ color: spaceColour(seed) }}
      aria-hidden
    >
      {isDrawn && <Drawing seed={seed} />}
    </svg>
  )
})

function Drawing({ seed }: { seed: string }) {
  const id = useId()
  const { radius, tilt, marks, hasRing, moon } = planetLook(seed)
  const ring = { x: radius * 1.6, y: radius * 0.42 }
  const turned = `rotate(${tilt} 50 50)`
  // The light comes from the upper left.
  const night = `M0 0H100V100H0z${circle(50 - radius * 0.3, 50 - radius * 0.34, radius * 1.12)}`
  return (
    <>
      <clipPath id={id}>
        <circle cx="50" cy="50" r={radius} />
      </clipPath>
      {hasRing && (
        <path
          className="ring"
          transform={turned}
          d={`M${50 - ring.x} 50A${ring.x} ${ring.y} 0 0 1 ${50 + ring.x} 50`}
        />
      )}
      <g clipPath={`url(#${id})`}>
        <circle className="ball" cx="50" cy="50" r={radius} />
        <g transform={turned}>
          {/* A hundred planets are two hundred paths, not a thousand. */}
          {(['dark', 'light'] as const).map((tone) => (
            <path
              key={tone}
              className={tone}
              d={marks.flatMap((mark) => (mark.tone === tone ? mark.path : [])).join('')}
            />
          ))}
        </g>
        <path className="night" fillRule="evenodd" d={night} />
      </g>
      {hasRing && (
        <path
          className="ring"
          transform={turned}
          d={`M${50 - ring.x} 50A${ring.x} ${ring.y} 0 0 0 ${50 + ring.x} 50`}
        />
      )}
      {moon && <circle className="moon" cx={moon.x} cy={moon.y} r={moon.radius} />}
    </>
  )
}
