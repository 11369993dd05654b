import type { DevicePick, WorkDevice } from '#packages/contracts'
import { Failed, MARKS, Mark, Menu, usePress } from '#packages/ui'

/** Says on which of the person’s computers the work runs, and lets one pick another. */
export function Where(props: {
  where: {
    pick: DevicePick<WorkDevice>
    /** There is more than one to speak of. */
    says: boolean
  }
  onPick(device: string): Promise<unknown>
}) {
  const { where, onPick } = props
  const { form, device, rows } = where.pick
  const { press, busy, problem } = usePress()
  if (!device || (form === 'hidden' && !where.says)) return
  if (form !== 'picked') {
    return (
      <span className="c-write-told">
        On {device.name}
        {device.on ? '' : ', which is off'}
      </span>
    )
  }
  return (
    <>
      <Menu
        label={`Runs on ${device.name}`}
        on={!busy}
        items={rows.map(({ id, name, on, here, picked = false }) => ({
          label: name,
          line: here ? 'This computer' : on ? undefined : 'Off now',
          on: picked,
          onClick: () => press(() => onPick(id)),
        }))}
      >
        <Mark mark={MARKS.COMPUTE} size={14} />
        <span className="c-write-model">{device.name}</span>
        <Mark mark={MARKS.DOWN} size={10} />
      </Menu>
      <Failed problem={problem} />
    </>
  )
}
