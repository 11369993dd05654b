import { count } from '#packages/contracts'
import { when } from '#packages/ui'

/** How often it happened, day by day. */
export function Days({ days }: { days: readonly { at: number; n: number }[] }) {
  const most = Math.max(1, ...days.map(({ n }) => n))
  const total = days.reduce((sum, { n }) => sum + n, 0)
  return (
    <figure
      className="sentry-days"
      aria-label={`${count(total, 'time')} in ${count(days.length, 'day')}`}
    >
      {days.map(({ at, n }) => (
        <i
          key={at}
          style={{ height: `${(n / most) * 100}%` }}
          title={`${when(at)}: ${count(n, 'time')}`}
        />
      ))}
    </figure>
  )
}
