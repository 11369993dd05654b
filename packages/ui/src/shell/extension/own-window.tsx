import { Suspense, use, useEffect, useMemo, useSyncExternalStore } from 'react'
import { Known } from '../../api/known-here.tsx'
import { Live } from '../../api/live.tsx'
import { ReachContext } from '../../api/reach.ts'
import type { OwnScreenModule } from '../../api/screen.ts'
import { Toasts } from '../../kit/toast.tsx'
import { Caught } from '../caught.tsx'
import { Columns } from '../columns.tsx'
import { Opening } from '../opening.tsx'
import { Stage } from '../stage.tsx'
import type { OwnPage } from './own-page.ts'

/** An extension’s screen as the window shows any: its Shelf, the Stage and its Side. */
export function OwnWindow(props: {
  page: OwnPage
  screen: Promise<OwnScreenModule>
  onDrawn?(): void
}) {
  const { page, screen, onDrawn } = props
  const { name, logo, reach, under } = page
  const head = { name, logo }
  return (
    <ReachContext value={reach}>
      <Live>
        <Known>
          <div
            className={under ? 'w-under' : undefined}
            style={{ width: 'var(--win-w, 100%)', height: 'var(--win-h, 100%)' }}
          >
            <Caught route="" around={(reason) => <Stage {...head}>{reason}</Stage>}>
              <Suspense
                fallback={
                  <Stage {...head}>
                    <Opening>{`Opening ${name}`}</Opening>
                  </Stage>
                }
              >
                <OwnScreen page={page} screen={screen} onDrawn={onDrawn} />
              </Suspense>
            </Caught>
          </div>
          <Toasts />
        </Known>
      </Live>
    </ReachContext>
  )
}

function OwnScreen({ page, screen, onDrawn }: Parameters<typeof OwnWindow>[0]) {
  const { name, logo, own } = page
  const pieces = use(screen)
  const route = useSyncExternalStore(page.route.onChange, page.route.now)
  const at = useMemo(() => ({ ...own, route }), [own, route])
  useEffect(() => onDrawn?.(), [onDrawn])
  return (
    <Columns
      name={name}
      logo={logo}
      // One without a default has nothing in the middle.
      screen={{ ...pieces, default: pieces.default ?? (() => null) }}
      at={at}
    />
  )
}
