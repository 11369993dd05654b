import { useState } from 'react'
import { Btn, Dialog, Menu } from '#packages/ui'
import { dayAndHour } from '../day-and-hour.ts'
import { useFeed } from '../views.ts'

/** Until when a message stays away: one of the times that the Inbox offers, or a day. */
export function SnoozeMenu(props: { on?: boolean; onPick(until: string): void }) {
  const { on, onPick } = props
  const { view: feed } = useFeed()
  const [picksDay, setPicksDay] = useState(false)
  const choices = feed?.snooze ?? []
  return (
    <>
      <Menu
        label="Snooze"
        on={on}
        items={[
          ...choices.map(({ id, label, at }) => ({
            label,
            note: dayAndHour(at),
            onClick: () => onPick(id),
          })),
          { label: 'Another day…', onClick: () => setPicksDay(true) },
        ]}
      />
      {picksDay && <PickDay onPick={onPick} onClose={() => setPicksDay(false)} />}
    </>
  )
}

function PickDay({ onPick, onClose }: { onPick(until: string): void; onClose(): void }) {
  const [day, setDay] = useState('')
  const first = tomorrow()
  return (
    <Dialog
      title="Snooze until"
      onClose={onClose}
      foot={
        <Btn
          kind="go"
          on={day >= first}
          onClick={() => {
            onClose()
            onPick(day)
          }}
        >
          Snooze
        </Btn>
      }
    >
      <label className="k-field">
        Day
        <input
          type="date"
          min={first}
          value={day}
          onChange={(event) => setDay(event.target.value)}
        />
      </label>
    </Dialog>
  )
}

/** "2027-01-02", of the person’s own calendar. */
function tomorrow(): string {
  const date = new Date()
  date.setDate(date.getDate() + 1)
  return date.toLocaleDateString('sv')
}
