import { type OwnScreenProps, partsOf } from '#packages/ui'
import { useSpace } from '../views.ts'
import { Flows } from './flows.tsx'
import { Places } from './places.tsx'

/** Beside a space: work that goes on, what repeats, and where it was mentioned. */
export function SpacesSide({ route }: OwnScreenProps) {
  const [id, page] = partsOf(route)
  return id && id !== 'new' && page === undefined ? <BesideSpace key={id} id={id} /> : null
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
