import { Btn, go, Head, MARKS, routeOf } from '#packages/ui'
import type { MineView } from '../../engine/types/mine.ts'
import { RailPress } from '../rail-press.tsx'
import { MakingStage } from '../thread/making-stage.tsx'
import { Title } from '../title.tsx'
import { OwnFacts } from './own-facts.tsx'
import { OwnMenu } from './own-menu.tsx'
import { nameOf } from './own-state.ts'

/** One of the person’s own: the thread in which it is made, or what a written one is. */
export function OwnPage({ own }: { own: MineView }) {
  const { id, kind, line, logo = MARKS.SPARKLES, pin } = own
  const name = nameOf(own)
  return (
    <>
      <Head title={name}>
        {pin.ok && <RailPress id={id} />}
        {pin.ok && (
          <Btn kind="sm" onClick={() => go(`#/${routeOf(id)}`)}>
            Open
          </Btn>
        )}
        <OwnMenu own={own} />
      </Head>
      {kind === 'made' ? (
        <MakingStage own={own} />
      ) : (
        <div className="apps-page">
          <Title logo={logo} name={name} line={line || 'Written by you'} />
          <OwnFacts own={own} />
        </div>
      )}
    </>
  )
}
