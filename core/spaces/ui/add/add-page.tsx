import { Btn, Empty, Head, Loaded, MARKS, MarkBtn, routeOf, useRead } from '#packages/ui'
import type { MenuGroup, OfferMenu, SpacePage } from '../../engine/types.ts'
import { SpaceGone } from '../space/space-gone.tsx'
import { changesSpaces, useSpace } from '../views.ts'
import { OfferGroups } from './offer-groups.tsx'
import { OfferPage } from './offer-page.tsx'
import { People } from './people.tsx'

interface AddPageProps {
  id: string
  /** The kind of source picked, or "people". */
  kind?: string
  /** The id of a source that waits to be picked. */
  waiting?: string
  go(route: string): void
}

/** All that a space can take, and one kind of it to pick from. */
export function AddPage(props: AddPageProps) {
  const { id, kind, go } = props
  const reading = useSpace(id)
  const offers = useRead<OfferMenu>(
    `/spaces/offers?space=${encodeURIComponent(id)}`,
    (event) => event.kind === 'setup' || changesSpaces(event),
  )
  return (
    <Loaded reading={reading} doing="Reading the space">
      {(page) =>
        'gone' in page ? (
          <SpaceGone go={go} />
        ) : (
          <>
            <Head title={`Add to ${page.space.name}`}>
              <MarkBtn
                mark={MARKS.CLOSE}
                label={kind ? 'Back to all there is' : 'Back to the space'}
                onClick={() => go(kind ? routeOf(id, 'add') : routeOf(id))}
              />
            </Head>
            <Loaded reading={offers} doing="Looking what there is">
              {(menu) => (
                <div className="spaces-page">
                  <Picked {...props} menu={menu} page={page} show={reading.show} />
                </div>
              )}
            </Loaded>
          </>
        )
      }
    </Loaded>
  )
}

function Picked(
  props: AddPageProps & { menu: OfferMenu; page: SpacePage; show(page: SpacePage): void },
) {
  const { id, kind, waiting, go, menu, page, show } = props
  if (kind === undefined)
    return <OfferGroups menu={menu} onPick={(one) => go(routeOf(id, 'add', one))} />
  if (kind === 'people') return <People page={page} show={show} />
  const groups: MenuGroup[] = [...menu.services, ...menu.always, ...menu.apps, ...menu.later]
  const group = groups.find(({ offers }) => offers.some((offer) => offer.kind === kind))
  const offer = group?.offers.find((one) => one.kind === kind)
  if (!group || !offer) {
    return (
      <Empty title="Nothing offers that any more.">
        <Btn onClick={() => go(routeOf(id, 'add'))}>See what there is</Btn>
      </Empty>
    )
  }
  const done = () => go(routeOf(id))
  return (
    <OfferPage group={group} offer={offer} page={page} show={show} waiting={waiting} done={done} />
  )
}
