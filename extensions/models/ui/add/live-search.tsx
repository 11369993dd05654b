import { useState } from 'react'
import type { Section } from '#packages/models'
import { Failed, Loaded, Search, Seg, Select, Toggle, useRead, useRested } from '#packages/ui'
import type { SearchView } from '../../engine/types.ts'
import { changesModels } from '../views.ts'
import { KINDS } from '../words.ts'
import { Offers } from './offer-list.tsx'

type Order = 'downloads' | 'newest' | 'cheapest'

const ORDERS: { value: Order; label: string }[] = [
  { value: 'downloads', label: 'Most downloaded' },
  { value: 'newest', label: 'Newest' },
  { value: 'cheapest', label: 'Cheapest' },
]
const ANY = { value: '', label: 'Any kind' } as const

/** Looks through a catalogue that is too long to list. */
export function LiveSearch(props: { provider: string; name: string; go(route: string): void }) {
  const { provider, name, go } = props
  const [words, setWords] = useState('')
  const [order, setOrder] = useState<Order>('downloads')
  const [kind, setKind] = useState<Section | ''>('')
  const [running, setRunning] = useState(true)
  const rested = useRested(words.trim())
  const query = new URLSearchParams({
    words: rested,
    order,
    section: kind,
    inference: `${running}`,
  })
  const reading = useRead<SearchView>(
    rested ? `/models/search/${encodeURIComponent(provider)}?${query}` : undefined,
    changesModels,
  )
  return (
    <>
      <div className="models-narrow">
        <Search value={words} onChange={setWords} placeholder={`Search ${name}`} />
        <Seg label="Order" value={order} options={ORDERS} onChange={(next) => setOrder(next)} />
        <Select value={kind} options={[ANY, ...kindOptions()]} onChange={(next) => setKind(next)} />
        <Toggle on={running} onChange={setRunning} label="Only what runs there now" />
      </div>
      {!rested && (
        <p className="models-quiet">Its catalogue is too long to list: search it by words.</p>
      )}
      {rested && (
        <Loaded reading={reading} doing={`Searching ${name}`}>
          {(found) => (
            <>
              {found.failed && <Failed problem={{ line: found.failed }} />}
              {!found.failed && <p className="models-quiet">{countWords(found)}</p>}
              <Offers provider={provider} rows={found.rows} go={go} />
            </>
          )}
        </Loaded>
      )}
    </>
  )
}

function kindOptions() {
  return Object.entries(KINDS).map(([value, label]) => ({ value: value as Section, label }))
}

function countWords({ words, total, running, more }: SearchView) {
  if (total === 0) return `Nothing for “${words}”.`
  return `${more ? 'More than ' : ''}${total} for “${words}”, ${running} of them run there now`
}
