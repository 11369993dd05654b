import { useMemo, useState } from 'react'
import { Empty, Head, Loaded, Menu, Search, useRested } from '#packages/ui'
import type { FeedPage } from '../../engine/types.ts'
import { NothingYet } from '../nothing-yet.tsx'
import { pathWith } from '../places.ts'
import { useNameOf } from '../use-name-of.ts'
import { usePages } from '../use-pages.ts'
import { useFeed } from '../views.ts'
import { Rows } from './rows.tsx'
import { eachOnce, rowOfItem } from './shown-row.ts'

/** All that was ever kept, and what waits for an answer; narrowed by words and by service. */
export function Everything() {
  const [words, setWords] = useState('')
  const [source, setSource] = useState<string>()
  const query = useRested(words.trim())
  const nameOf = useNameOf()
  const { view: feed } = useFeed()
  const services = feed?.services ?? []
  const { reading, more } = usePages<FeedPage>(pathWith('/inbox/everything', { q: query, source }))
  return (
    <div className="inbox-page">
      <Head title="Everything">
        {services.length > 0 && (
          <Menu
            label={source ? nameOf(source) : 'All services'}
            items={[
              { label: 'All services', on: !source, onClick: () => setSource(undefined) },
              ...services.map(({ id }) => ({
                label: nameOf(id),
                on: id === source,
                onClick: () => setSource(id),
              })),
            ]}
          />
        )}
      </Head>
      <div className="inbox-find">
        <Search value={words} onChange={setWords} placeholder="Find a message" />
      </div>
      <Loaded reading={reading} doing={query ? 'Looking through it' : 'Reading everything'}>
        {(pages) => <Found pages={pages} query={query} nameOf={nameOf} more={more} />}
      </Loaded>
    </div>
  )
}

function Found(props: {
  pages: readonly FeedPage[]
  query: string
  nameOf(id: string): string
  more(): void
}) {
  const { pages, query, nameOf, more } = props
  const rows = useMemo(
    () => eachOnce(pages.flatMap(({ items }) => items.map((item) => rowOfItem(item, nameOf)))),
    [pages, nameOf],
  )
  if (rows.length === 0) {
    if (query) return <Empty title="No message with these words." />
    return (
      <NothingYet>
        <Empty title="Nothing came yet." />
      </NothingYet>
    )
  }
  const hasMore = pages.at(-1)?.next !== undefined
  return <Rows label="Everything" rows={rows} query={query} left={hasMore} more={more} />
}
