import { useState } from 'react'
import { Dot, go, List, Loaded, MARKS, Mark, type OwnScreenProps, Row, Search } from '#packages/ui'
import { cardLine } from '../home/card-line.ts'
import { HOME, openAt, place } from '../places.ts'
import { useDesign, useHome } from '../views.ts'

/** Below this many, one finds a design by looking. */
const MANY = 8

/** The designs, and the pages and screens of the open one. */
export function DesignShelf({ route }: OwnScreenProps) {
  const at = openAt(route)
  const [words, setWords] = useState('')
  return (
    <>
      <List>
        <Row
          title="All designs"
          mark={<Mark mark={MARKS.HOME} size={14} />}
          on={at.design === undefined}
          onClick={() => go(HOME)}
        />
      </List>
      {at.design && <OpenRows key={at.design} id={at.design} page={at.page} screen={at.rest[0]} />}
      <Loaded reading={useHome()} doing="Reading your designs">
        {({ projects }) => (
          <>
            {projects.length > MANY && (
              <div className="design-find">
                <Search value={words} onChange={setWords} placeholder="Find a design" />
              </div>
            )}
            {projects.length > 0 && (
              <List label="Designs">
                {projects
                  .filter(({ name }) => name.toLowerCase().includes(words.trim().toLowerCase()))
                  .map((design) => (
                    <Row
                      key={design.id}
                      title={design.name}
                      line={cardLine(design)}
                      note={design.drawing === 1 ? <Dot tone="ink" /> : undefined}
                      on={design.id === at.design}
                      onClick={() => go(place(design.id))}
                    />
                  ))}
              </List>
            )}
          </>
        )}
      </Loaded>
    </>
  )
}

function OpenRows({ id, page, screen }: { id: string; page: string; screen?: string }) {
  const { view: design } = useDesign(id)
  if (!design || design.svg || design.screens.length === 0) return
  return (
    <section className="design-shelf-open">
      <List label={`Screens of ${design.name}`}>
        {design.screens.map(({ id: each, name, comments, state }) => {
          const open = comments.filter((comment) => comment.state === 'open').length
          const to = page === 'play' ? 'play' : 'canvas'
          return (
            <Row
              key={each}
              title={name}
              mark={<Dot tone={state === 'agreed' ? 'ok' : 'ink'} />}
              note={open > 0 ? open : undefined}
              on={each === screen}
              onClick={() => go(place(id, to, each))}
            />
          )
        })}
      </List>
    </section>
  )
}
