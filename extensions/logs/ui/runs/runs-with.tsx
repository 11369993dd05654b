import { List, Loaded, Logo, partsOf, Row, useRead, useRested, when } from '#packages/ui'
import type { LogsList } from '../../engine/types.ts'
import { changesRuns, placeOfRun } from '../views.ts'

/** The runs of the last months that hold all of the words. */
export function RunsWith(props: { words: string; route: string; go(route: string): void }) {
  const { words, route, go } = props
  const rested = useRested(words)
  // With the blank, “..” is no way up in the address.
  const path = `/logs/search/${encodeURIComponent(`${rested} `)}`
  const reading = useRead<LogsList>(path, changesRuns)
  const [, open] = partsOf(route)
  return (
    <Loaded reading={reading} doing="Looking through your runs">
      {({ runs }) =>
        runs.length > 0 ? (
          <List label="Runs">
            {runs.map(({ id, app, what, at, result }) => (
              <Row
                key={id}
                title={what}
                line={result === 'worked' ? undefined : result}
                mark={<Logo id={app} size={14} />}
                note={when(at)}
                on={id === open}
                onClick={() => go(placeOfRun(id))}
              />
            ))}
          </List>
        ) : (
          <p className="logs-none">No run has these words.</p>
        )
      }
    </Loaded>
  )
}
