import { useState } from 'react'

/** While a year is typed it reads as one of the first centuries. */
const FIRST_DAY = '2000'

/** Leads to the runs of any day. */
export function DayField({ day, onPick }: { day: string; onPick(day: string): void }) {
  const [typed, setTyped] = useState(day)
  const [before, setBefore] = useState(day)
  if (day !== before) {
    setBefore(day)
    setTyped(day)
  }
  return (
    <label className="logs-day">
      Another day
      <input
        type="date"
        value={typed}
        onChange={({ target }) => {
          setTyped(target.value)
          if (target.value >= FIRST_DAY) onPick(target.value)
        }}
      />
    </label>
  )
}
