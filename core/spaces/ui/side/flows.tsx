import { Failed, Label, request, Toggle, usePress, when } from '#packages/ui'
import type { SpaceFlow, SpacePage } from '../../engine/types.ts'
import { nextWords } from '../next-words.ts'
import { pathOf } from '../views.ts'

/** What another workspace does for the space again and again: each can be paused. */
export function Flows(props: {
  space: string
  flows: readonly SpaceFlow[]
  show(page: SpacePage): void
}) {
  const { space, flows, show } = props
  const { press, busy, problem } = usePress()
  if (flows.length === 0) return null
  return (
    <section className="spaces-beside" aria-label="By itself">
      <Label>By itself</Label>
      {flows.map((flow) => (
        <Toggle
          key={flow.id}
          label={flow.title}
          line={timesOf(flow)}
          on={flow.on}
          free={!busy}
          onChange={(on) =>
            press(async () => show(await request('POST', pathOf(space, 'flows', flow.id), { on })))
          }
        />
      ))}
      <Failed problem={problem} />
    </section>
  )
}

function timesOf({ when: times, last, next }: SpaceFlow) {
  const parts = [times, last && `last ${when(last)}`, next && `next ${nextWords(next)}`]
  return parts.filter(Boolean).join(' · ')
}
