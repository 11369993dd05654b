import { useState } from 'react'
import { MARKS, Mark, Menu, routeOf } from '#packages/ui'
import type { SpacePage } from '../../engine/types.ts'
import { DeleteSpace } from './delete-space.tsx'

export function SpaceMenu({ page, go }: { page: SpacePage; go(route: string): void }) {
  const { id, name } = page.space
  const [deletes, setDeletes] = useState(false)
  return (
    <>
      <Menu
        label={`More of “${name}”`}
        items={[
          {
            label: 'Rename',
            line: 'And its line and planet',
            mark: MARKS.PENCIL,
            onClick: () => go(routeOf(id, 'edit')),
          },
          { label: 'Delete', mark: MARKS.TRASH, bad: true, onClick: () => setDeletes(true) },
        ]}
      >
        <Mark mark={MARKS.MORE} />
      </Menu>
      {deletes && <DeleteSpace page={page} go={go} onClose={() => setDeletes(false)} />}
    </>
  )
}
