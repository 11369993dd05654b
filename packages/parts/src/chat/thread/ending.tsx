import { PlaceLink } from '#packages/ui'
import type { MadeItem, WorkEnd } from '../items.ts'
import { TileList } from './tile-list.tsx'

/** What the work handed back: what it changed, what it still needs, where it opens. */
export function Ending(props: {
  end: WorkEnd
  things: readonly MadeItem[]
  /** The card has pictures of it already. */
  isShown: boolean
}) {
  const { end, things, isShown } = props
  const { changed, needs, opens, picture } = end
  const others = opens.filter(({ thing }) => things.every(({ id }) => id !== thing))
  return (
    <>
      {picture && !isShown && (
        <TileList
          tiles={[{ key: 'end', name: picture.title, kind: 'picture', src: picture.src }]}
        />
      )}
      {changed.length > 0 && (
        <ul className="c-changed" aria-label="Changed">
          {[...new Set(changed)].map((line) => (
            <li key={line}>{line}</li>
          ))}
        </ul>
      )}
      {needs && <p className="c-needs">{needs}</p>}
      {others.length > 0 && (
        <p className="c-opens">
          {others.map(({ thing, title, link }) => (
            <PlaceLink key={thing} to={link}>
              {title}
            </PlaceLink>
          ))}
        </p>
      )}
    </>
  )
}
