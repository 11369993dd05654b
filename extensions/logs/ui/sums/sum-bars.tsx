import { count, usd } from '#packages/contracts'
import { Bars, Label, Logo } from '#packages/ui'
import type { Sum } from './use-sums.ts'

/** Sums of money under each other; the longest bar is the largest of them. */
export function SumBars({ label, sums, whole }: { label: string; sums: Sum[]; whole: number }) {
  if (sums.length === 0) return
  const most = Math.max(...sums.map((sum) => sum.usd), whole / 100) || 1
  return (
    <section>
      <Label>{label}</Label>
      <Bars
        label={label}
        bars={sums.map(({ id, title, logo, usd: spent, runs, plan }) => ({
          id,
          title,
          mark: logo && <Logo id={logo} />,
          part: spent / most,
          note: [plan ? 'on your plan' : usd(spent), runs && count(runs, 'run')]
            .filter(Boolean)
            .join(' · '),
        }))}
      />
    </section>
  )
}
