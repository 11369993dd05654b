import { useState } from 'react'
import { Failed, Label, Press, request, When } from '#packages/ui'
import type { ShotAnswer } from '../../engine/types/making.ts'
import type { MineView } from '../../engine/types/mine.ts'
import { isDark } from '../is-dark.ts'
import { Shot } from '../thread/shot.tsx'
import { pathOf, useThread } from '../views.ts'
import { nameOf } from './own-state.ts'

/** Its screen as it was last looked at, unless the thread shows that, and a new look at it. */
export function LatestPicture({ own }: { own: MineView }) {
  const { id, shot } = own
  const { view: thread } = useThread(id)
  const isNew = shot && thread && !thread.milestones.some((line) => line.shot === shot.n)
  const [answer, setAnswer] = useState<ShotAnswer>()
  const errors = answer?.line === undefined && answer?.n === shot?.n ? answer?.errors : undefined
  return (
    <section className="apps-latest">
      <Label aside={isNew && <When at={shot.at} />}>Its screen</Label>
      {isNew && <Shot picture={shot.picture} name={nameOf(own)} />}
      {errors?.map((error) => (
        <p key={error} className="k-wrong">
          {error}
        </p>
      ))}
      {answer?.line && <Failed problem={{ line: answer.line }} />}
      <div className="apps-presses">
        <Press
          label="Take a picture now"
          kind="sm"
          onPress={async () =>
            setAnswer(await request('POST', pathOf(id, 'look'), { dark: isDark() }))
          }
        />
      </div>
    </section>
  )
}
