import type { EngineEvent } from '#packages/contracts'
import { useRead } from '#packages/ui'
import { spaceColour } from './space-colour.ts'

interface SpaceList {
  spaces: { id: string; name: string; seed: string }[]
}

/** The space that a thing belongs to, by its id; a thing in none is "Unsorted". */
export function SpaceChip(props: { space?: string; onOpen?(space: string): void }) {
  const { space, onOpen } = props
  const { view } = useRead<SpaceList>(space === undefined ? undefined : '/spaces', changesSpaces)
  if (space === undefined) return <span className="p-space">Unsorted</span>
  const row = view?.spaces.find(({ id }) => id === space)
  if (!row) return

  const look = { className: 'p-space', style: { color: spaceColour(row.seed) } }
  if (!onOpen) return <span {...look}>{row.name}</span>
  return (
    <button
      type="button"
      {...look}
      onClick={(event) => {
        event.stopPropagation()
        onOpen(space)
      }}
    >
      {row.name}
    </button>
  )
}

function changesSpaces(event: EngineEvent) {
  return event.kind === 'app' && event.app === 'spaces'
}
