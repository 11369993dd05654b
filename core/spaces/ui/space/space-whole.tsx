import { Btn, Head, Pulse, routeOf } from '#packages/ui'
import type { SpacePage } from '../../engine/types.ts'
import { QuickAdd } from '../add/quick-add.tsx'
import { Planet } from '../planet/planet.tsx'
import { Claims } from './claims.tsx'
import { InShort } from './in-short.tsx'
import { Sources } from './sources.tsx'
import { SpaceMenu } from './space-menu.tsx'

export interface SpaceProps {
  page: SpacePage
  /** Shows what a press answered. */
  show(page: SpacePage): void
  go(route: string): void
}

export function SpaceWhole(props: SpaceProps) {
  const { page, go } = props
  const { id, name, topic, seed, working } = page.space
  return (
    <>
      <Head title={name}>
        {working && <Pulse>at work</Pulse>}
        <SpaceMenu page={page} go={go} />
      </Head>
      <div className="spaces-page">
        <header className="spaces-top">
          <Planet seed={seed} size={88} />
          <div>
            <h1>{name}</h1>
            <p>{topic}</p>
          </div>
        </header>
        <div className="spaces-add">
          <QuickAdd {...props} />
          <Btn onClick={() => go(routeOf(id, 'add'))}>More to add</Btn>
        </div>
        <InShort {...props} />
        <Sources {...props} />
        <Claims {...props} />
      </div>
    </>
  )
}
