import type { Ask } from '#packages/contracts'
import {
  AskCard,
  Btn,
  Empty,
  Failed,
  Head,
  Loaded,
  request,
  Seg,
  usePress,
  useRead,
} from '#packages/ui'
import type { OrganizeList } from '../../engine/types.ts'
import { NothingYet } from '../nothing-yet.tsx'
import { NEW } from '../places.ts'
import { usePages } from '../use-pages.ts'
import { useCounts, useFeed } from '../views.ts'
import { NeedCard } from './need-card.tsx'
import { PickedCard } from './picked-card.tsx'

interface Look {
  view: 'cards' | 'grid'
}

/** What needs the person now, then the messages that were picked for them. */
export function ForYou({ go }: { go(route: string): void }) {
  const { reading, more } = usePages<OrganizeList>('/inbox/for-you')
  const look = useRead<Look>('/inbox/for-you/view')
  const { view: feed } = useFeed()
  const { view: asks = [] } = useRead<Ask[]>('/asks', ({ kind }) => kind === 'ask')
  const { press, problem } = usePress()
  const layout = look.view?.view ?? 'cards'
  const items = new Map(feed?.items.map((item) => [item.id, item]))
  return (
    <Loaded reading={reading} doing="Reading what is for you">
      {(pages) => {
        const rows = pages.flatMap((page) => page.rows)
        const others = pages.at(-1)?.left ?? 0
        const needs = feed?.order ?? []
        const change = async (view: Look['view']) =>
          look.show(await request<Look>('PUT', '/inbox/for-you/view', { view }))
        return (
          <div className={layout === 'grid' ? 'inbox-page wide' : 'inbox-page narrow'}>
            <Head title="For You">
              {(feed?.doneToday ?? 0) > 0 && `${feed?.doneToday} done today`}
              <Seg
                label="Layout"
                value={layout}
                options={[
                  { value: 'cards', label: 'Cards' },
                  { value: 'grid', label: 'Grid' },
                ]}
                onChange={(view) => press(() => change(view))}
              />
            </Head>
            <Failed problem={problem} />
            <div className={`inbox-cards ${layout}`}>
              {needs.map((id) => {
                const ask = asks.find((one) => one.id === id)
                const item = items.get(id)
                if (ask) return <AskCard key={id} ask={ask} />
                return item && <NeedCard key={id} item={item} />
              })}
              {rows.map((row) => (
                <PickedCard key={row.id} row={row} />
              ))}
            </div>
            {others > 0 && (
              <Btn kind="quiet sm" onClick={more}>
                {others} more
              </Btn>
            )}
            {needs.length + rows.length === 0 && (
              <NothingYet>
                <NothingForYou go={go} />
              </NothingYet>
            )}
          </div>
        )
      }}
    </Loaded>
  )
}

function NothingForYou({ go }: { go(route: string): void }) {
  const { view: counts } = useCounts()
  const waiting = counts?.total ?? 0
  return (
    <Empty
      title="Nothing needs you now."
      line="What your automations pick for you comes here, and what you put here yourself."
    >
      <Btn onClick={() => go(waiting > 0 ? NEW : 'automations')}>
        {waiting > 0 ? `See the ${waiting} in New` : 'Set up an automation'}
      </Btn>
    </Empty>
  )
}
