import { useEffect } from 'react'
import { Loaded, request } from '#packages/ui'
import { pathOf, useSpace } from '../views.ts'
import { SpaceGone } from './space-gone.tsx'
import { SpaceWhole } from './space-whole.tsx'

/** One space. What is new in it is seen as long as it is open. */
export function SpaceStage({ id, go }: { id: string; go(route: string): void }) {
  const reading = useSpace(id)
  const { view } = reading
  const isFresh = view !== undefined && !('gone' in view) && view.space.fresh
  useEffect(() => {
    if (isFresh) request('POST', pathOf(id, 'seen')).catch(() => {})
  }, [id, isFresh])
  return (
    <Loaded reading={reading} doing="Reading the space">
      {(page) =>
        'gone' in page ? (
          <SpaceGone go={go} />
        ) : (
          <SpaceWhole page={page} show={reading.show} again={reading.again} go={go} />
        )
      }
    </Loaded>
  )
}
