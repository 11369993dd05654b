import type { Ask } from '#packages/contracts'
import { AskCard, Btn, Empty, Loaded, useRead } from '#packages/ui'

/** One ask that waits for the person, or that they answered. */
export function AskPage({ id, go }: { id: string; go(route: string): void }) {
  const reading = useRead<Ask | null>(
    `/asks/${encodeURIComponent(id)}`,
    (event) => event.kind === 'ask' && event.id === id,
  )
  return (
    <Loaded reading={reading} doing="Opening it">
      {(ask) =>
        ask ? (
          <div className="inbox-page narrow">
            <AskCard key={id} ask={ask} />
          </div>
        ) : (
          <Empty title="Nobody waits for this answer any more.">
            <Btn onClick={() => go('')}>Go to For You</Btn>
          </Empty>
        )
      }
    </Loaded>
  )
}
