import { Btn, Head, Pulse, routeOf } from '#packages/ui'
import type { SpacePage } from '../../engine/types.ts'
import { QuickAdd } from '../add/quick-add.tsx'
import { AutomationRows } from '../automation/automation-rows.tsx'
import { Claims } from './claims.tsx'
import { FolderAway } from './folder-away.tsx'
import { InShort } from './in-short.tsx'
import { Sources } from './sources.tsx'
import { SpaceMenu } from './space-menu.tsx'

export interface SpaceProps {
  page: SpacePage
  /** Shows what a press answered. */
  show(page: SpacePage): void
  go(route: string): void
}

export function SpaceWhole(props: SpaceProps & { again(): void }) {
  const { page, go, again } = props
  const { id, name, working, away } = page.space
  return (
    <>
      <Head title={name}>
        {working && <Pulse>at work</Pulse>}
        <SpaceMenu page={page} go={go} />
      </Head>
      <div className="spaces-page">
        <FolderAway space={page.space} again={again} />
        <InShort {...props} />
        {/* What is half typed in it stays there. */}
        <div className="spaces-add" hidden={away}>
          <QuickAdd {...props} />
          <Btn onClick={() => go(routeOf(id, 'add'))}>More to add</Btn>
        </div>
        {!away && <AutomationRows {...props} />}
        <Sources {...props} />
        <Claims {...props} />
      </div>
    </>
  )
}
