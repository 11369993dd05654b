import { Btn, Empty, List, Loaded, MARKS, Mark, routeOf } from '#packages/ui'
import { useSpaces } from '../views.ts'
import { SpaceTile } from './space-tile.tsx'
import { SuggestedSpace } from './suggested-space.tsx'

/** The spaces as planets, and one that could be. */
export function SpacesHome({ go }: { go(route: string): void }) {
  const reading = useSpaces()
  return (
    <Loaded reading={reading} doing="Reading your spaces">
      {({ spaces, suggestion }) => (
        <div className="spaces-home">
          {spaces.length > 0 ? (
            <List label="Your spaces">
              {spaces.map((space, at) => (
                <SpaceTile
                  key={space.id}
                  space={space}
                  at={at}
                  onOpen={() => go(routeOf(space.id))}
                />
              ))}
              <button type="button" className="spaces-tile" onClick={() => go('new')}>
                <span className="spaces-another">
                  <Mark mark={MARKS.PLUS} size={20} />
                </span>
                <b>Make another</b>
              </button>
            </List>
          ) : (
            <Empty
              title="One place for each part of your life."
              line="A garden, a shop, a trip: what belongs to it, what it follows, and what runs for it."
            >
              <Btn kind="go" onClick={() => go('new')}>
                Make a space
              </Btn>
            </Empty>
          )}
          {suggestion && (
            <SuggestedSpace suggestion={suggestion} go={go} onDismissed={reading.show} />
          )}
        </div>
      )}
    </Loaded>
  )
}
