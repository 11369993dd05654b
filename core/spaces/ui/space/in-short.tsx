import { Label, Press, request, when } from '#packages/ui'
import { pathOf } from '../views.ts'
import type { SpaceProps } from './space-whole.tsx'

/** The space’s card: what its sources say, in a few lines. */
export function InShort({ page, show }: SpaceProps) {
  const { card, space, sources } = page
  if (!card && !sources.some(({ state }) => state === 'ready')) return
  const write = async () => show(await request('POST', pathOf(space.id, 'card')))
  return (
    <section className="spaces-short" aria-label="In short">
      <Label
        aside={
          card && `${card.by === 'lines' ? 'from its first lines' : 'written'} ${when(card.at)}`
        }
      >
        In short
      </Label>
      {card && (
        <ul>
          {card.lines.map((line) => (
            <li key={line}>{line}</li>
          ))}
        </ul>
      )}
      <Press kind="quiet sm" label={card ? 'Write it anew' : 'Write it'} onPress={write} />
    </section>
  )
}
