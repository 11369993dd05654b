import { type OwnScreenProps, partsOf } from '#packages/ui'
import { AutomationSide } from '../automation/automation-side.tsx'
import { placeIn } from '../automation/views.ts'
import { useSpace } from '../views.ts'
import { Flows } from './flows.tsx'
import { Places } from './places.tsx'

/** Beside a space: work that goes on, what repeats, and where it was mentioned. */
export function SpacesSide({ route }: OwnScreenProps) {
  const [id, page, what] = partsOf(route)
  if (id === undefined || id === 'new') return null
  const place = placeIn(page, what)
  if (place) return <AutomationSide key={route} space={id} place={place} />
  return page === undefined ? <BesideSpace key={id} id={id} /> : null
}

function BesideSpace({ id }: { id: string }) {
  const { view, show } = useSpace(id)
  if (!view || 'gone' in view) return null
  const { working, mentions, flows } = view
  return (
    <>
      <Places
        label="Going on"
        places={working.map(({ now, ...task }) => ({ ...task, line: now }))}
      />
      <Flows space={id} flows={flows} show={show} />
      <Places label="Mentioned in" places={mentions} />
    </>
  )
}
