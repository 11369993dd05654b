import { useEffect } from 'react'
import {
  Btn,
  Empty,
  Failed,
  Loaded,
  Logo,
  go as lead,
  Pulse,
  read,
  usePress,
  useRead,
  when,
} from '#packages/ui'
import type { OffersView } from '../../engine/types.ts'
import { changesModels } from '../views.ts'
import { LiveSearch } from './live-search.tsx'
import { OfferList } from './offer-list.tsx'
import { OpenFile } from './open-file.tsx'
import { PullByName } from './pull-by-name.tsx'
import { Pulling } from './pulling.tsx'

const ASK_AGAIN_MS = 1_000

/** What can be added from one provider, in the way that it has. */
export function ProviderOffers({ id, go }: { id: string; go(route: string): void }) {
  const path = `/models/offers/${encodeURIComponent(id)}`
  const reading = useRead<OffersView>(path, changesModels)
  const { view, again, show } = reading
  // Its list hasn’t come yet: that isn’t told by any event.
  useEffect(() => {
    if (!view?.reading) return
    const timer = setInterval(again, ASK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [view?.reading, again])

  // What was read stays for a day: only this asks the provider itself.
  const readFresh = async () => show(await read<OffersView>(`${path}?fresh=1`))
  return (
    <Loaded reading={reading} doing="Reading what there is">
      {(offers) => <OffersHere offers={offers} id={id} go={go} onFresh={readFresh} />}
    </Loaded>
  )
}

function OffersHere(props: {
  offers: OffersView
  id: string
  go(route: string): void
  onFresh(): Promise<void>
}) {
  const { offers, id, go, onFresh } = props
  const { provider, rows, at, pulling, reading, part, failed } = offers
  const { name, logo, way, here } = provider
  const { press, busy, problem } = usePress()
  const askAgain = () => press(onFresh)
  const connect = () => lead(`#/settings/accounts/add/${encodeURIComponent(id)}`)
  return (
    <div className="models-page wide">
      <header className="models-title">
        <Logo id={logo} size={28} />
        <div>
          <h1>{name}</h1>
          <p>{at ? `List read ${when(at)}` : (reading && 'Its list is on its way') || null}</p>
        </div>
        {at && (
          <Btn kind="quiet sm" on={!busy} onClick={askAgain}>
            Read it again
          </Btn>
        )}
      </header>
      {(problem || failed) && (
        <Failed
          problem={problem ?? { line: failed ?? '' }}
          fix={here && !busy ? { label: 'Try again', onClick: askAgain } : undefined}
        />
      )}
      {!here && (
        <Empty title={`${name} isn’t connected.`}>
          <Btn kind="go" onClick={connect}>{`Connect ${name}`}</Btn>
        </Empty>
      )}
      {part && <p className="models-quiet">{`Not all of it came: ${part}.`}</p>}
      {here && way === 'pull' && <PullByName provider={id} />}
      {here && way === 'files' && <OpenFile provider={id} />}
      <Pulling pulls={pulling} />
      {here && way === 'search' ? (
        <LiveSearch provider={id} name={name} go={go} />
      ) : rows.length > 0 ? (
        <OfferList provider={id} rows={rows} go={go} />
      ) : reading ? (
        <Pulse>{`Reading the list of ${name}`}</Pulse>
      ) : (
        here && !failed && <p className="models-quiet">{`${name} has no model yet.`}</p>
      )}
    </div>
  )
}
