import { Btn, Failed, Logo, Pill, usePress, when } from '#packages/ui'
import type { FeedItem } from '../../engine/types.ts'
import { addressAt, itemRoute } from '../places.ts'
import { layAside } from '../press.ts'

const URGENCY = { hours: 'Within hours', today: 'Today', whenever: undefined }

/** What another workspace needs the person for. */
export function NeedCard({ item }: { item: FeedItem }) {
  const { id, source, title, text, why, urgency = 'whenever', at, link, openLabel } = item
  const { press, busy, problem } = usePress()
  return (
    <article className="inbox-card">
      <header>
        <Logo id={source} size={16} />
        <a className="inbox-card-title" href={addressAt(itemRoute(id))}>
          {title}
        </a>
        {URGENCY[urgency] && <Pill tone="warn">{URGENCY[urgency]}</Pill>}
        <time dateTime={new Date(at).toISOString()}>{when(at)}</time>
      </header>
      {text && text !== title && <p className="inbox-card-words">{text}</p>}
      {why && <p className="inbox-quiet">{why}</p>}
      <footer>
        <a className="k-btn sm" href={link}>
          {openLabel}
        </a>
        <Btn
          kind="quiet sm"
          on={!busy}
          onClick={() => press(() => layAside([{ id, title }], 'done'))}
        >
          Done
        </Btn>
      </footer>
      <Failed problem={problem} />
    </article>
  )
}
