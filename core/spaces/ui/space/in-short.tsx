import { Press, request, routeOf, when } from '#packages/ui'
import { Planet } from '../planet/planet.tsx'
import { pathOf } from '../views.ts'
import type { SpaceProps } from './space-whole.tsx'

/** The planet, what the space is about, and what its sources say in a few lines. */
export function InShort({ page, show, go }: SpaceProps) {
  const { card, space, sources } = page
  const { id, topic, seed, away } = space
  const write = async () => show(await request('POST', pathOf(id, 'card')))
  const hasRead = card !== null || sources.some(({ state }) => state === 'ready')
  return (
    <header className="spaces-top">
      <Planet seed={seed} size={104} />
      <div>
        {topic && <h1>{topic}</h1>}
        {!topic && !away && (
          <button type="button" onClick={() => go(routeOf(id, 'edit'))}>
            Say what it is about
          </button>
        )}
        {card && (
          <ul aria-label="In short" className={card.by}>
            {card.lines.map((line) => (
              <li key={line} title={card.by === 'lines' ? line : undefined}>
                {line}
              </li>
            ))}
          </ul>
        )}
        {hasRead && (
          <footer>
            {card && (
              <small>
                {card.by === 'lines' ? 'Its sources’ first lines' : 'Written from its sources'},{' '}
                {when(card.at)}
              </small>
            )}
            {!away && (
              <Press kind="quiet sm" label={card ? 'Write it anew' : 'Sum it up'} onPress={write} />
            )}
          </footer>
        )}
      </div>
    </header>
  )
}
