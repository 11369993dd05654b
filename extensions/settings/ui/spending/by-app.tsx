import { count, usd } from '#packages/contracts'
import { Bars, Label, Logo, useKnown } from '#packages/ui'
import type { SpendingPage } from '../../engine/types.ts'

/** Where the money went, and what was made of it. */
export function ByApp({ page: { spent, byApp } }: { page: SpendingPage }) {
  const extensions = useKnown()?.extensions ?? []
  if (byApp.length === 0) return null
  return (
    <section>
      <Label>By workspace</Label>
      <Bars
        label="By workspace"
        bars={byApp.map(({ app, usd: sum, made }) => ({
          id: app,
          title: extensions.find(({ id }) => id === app)?.name ?? app,
          mark: <Logo id={app} />,
          part: spent > 0 ? sum / spent : 0,
          note: [usd(sum), ...made.map(([word, times]) => count(times, word))].join(' · '),
        }))}
      />
    </section>
  )
}
