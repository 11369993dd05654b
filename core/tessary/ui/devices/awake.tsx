import { Failed, Toggle, usePress } from '#packages/ui'
import { pressesOf, useTessary } from '../views.ts'

/** Whether this computer stays awake, so that phones reach it. */
export function Awake({ awake }: { awake: boolean }) {
  const press = pressesOf(useTessary())
  const { press: change, busy, problem } = usePress()
  return (
    <>
      <Toggle
        label="Stay awake"
        line="Your phones reach this computer only while it isn’t asleep."
        on={awake}
        free={!busy}
        onChange={(on) => change(() => press(['settings'], { awake: on }))}
      />
      <Failed problem={problem} />
    </>
  )
}
