import { Btn, Failed, usePress } from '#packages/ui'
import { FoldMenu } from '../message/fold-menu.tsx'
import { SnoozeMenu } from '../message/snooze-menu.tsx'
import { type Aside, layAside } from '../press.ts'
import type { ShownRow } from './shown-row.ts'

/** What is done with the rows that the person picked. */
export function PickedBar(props: {
  picked: readonly ShownRow[]
  /** How many rows there are. */
  of: number
  all(): void
  none(): void
}) {
  const { picked, of, all, none } = props
  const { press, busy, problem } = usePress()
  const aside = (as: Aside, until?: string) =>
    press(async () => {
      await layAside(picked, as, until)
      none()
    })
  return (
    <div className="inbox-picked" role="toolbar" aria-label="What you picked">
      <b>{picked.length} picked</b>
      <Btn kind="go sm" on={!busy} onClick={() => aside('done')}>
        Done
      </Btn>
      <SnoozeMenu on={!busy} onPick={(until) => aside('snooze', until)} />
      <Btn kind="sm" on={!busy} onClick={() => aside('not-important')}>
        Not important
      </Btn>
      <FoldMenu items={picked} />
      <span className="inbox-picked-end">
        {picked.length < of && (
          <Btn kind="quiet sm" onClick={all}>
            Pick all {of}
          </Btn>
        )}
        <Btn kind="quiet sm" onClick={none}>
          Pick none
        </Btn>
      </span>
      <Failed problem={problem} />
    </div>
  )
}
