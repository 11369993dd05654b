import { useState } from 'react'
import { sizeWords } from '#packages/contracts'
import type { Offer } from '#packages/models'
import { Btn, bridge, Failed, Field, request, usePress } from '#packages/ui'
import { addModel } from '../press-models.ts'

/** Adds a model from a file or folder of the person’s: first what it is, then its press. */
export function OpenFile({ provider }: { provider: string }) {
  const [place, setPlace] = useState('')
  const [opened, setOpened] = useState<{ path: string; offer: Offer }>()
  const { press, busy, problem } = usePress()
  const { pickFolder } = bridge
  const path = place.trim()
  // What was opened before says nothing of another place.
  const offer = opened?.path === path ? opened.offer : undefined

  async function look() {
    const route = `/models/open/${encodeURIComponent(provider)}`
    setOpened({ path, offer: await request<Offer>('POST', route, { path }) })
  }
  async function pick() {
    const picked = await pickFolder?.({ title: 'Where is the model?' })
    if (picked) setPlace(picked)
  }
  async function add() {
    await addModel({ provider, path })
    setPlace((typed) => (typed === place ? '' : typed))
  }
  const isReady = path !== '' && !busy
  const goOn = () => isReady && press(offer ? add : look)
  return (
    <section className="k-card models-pull">
      <div className="models-by-name">
        <Field
          label="Open a model by its place"
          value={place}
          onChange={setPlace}
          onEnter={goOn}
          placeholder="~/models/gemma-3-4b"
        />
        {pickFolder && <Btn onClick={() => void pick()}>Pick it</Btn>}
        <Btn kind={offer && 'go'} on={isReady} onClick={goOn}>
          {offer ? `Add ${offer.name}` : 'Open'}
        </Btn>
      </div>
      <Failed problem={problem} />
      {offer && (
        <p className="models-quiet">
          {[
            offer.name,
            offer.bytes && sizeWords(offer.bytes),
            offer.fits === false && 'too big for this computer’s memory',
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
      )}
    </section>
  )
}
