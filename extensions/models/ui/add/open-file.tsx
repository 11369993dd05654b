import { useState } from 'react'
import type { Offer } from '#packages/models'
import { sizeWords } from '#packages/parts/src/chat/size-words.ts'
import { Btn, bridge, Field, Press, request } from '#packages/ui'
import { addModel } from '../press-models.ts'

/** Adds a model from a file or folder of the person’s: first what it is, then its press. */
export function OpenFile({ provider }: { provider: string }) {
  const [path, setPath] = useState('')
  const [offer, setOffer] = useState<Offer>()
  const { pickFolder } = bridge

  function change(next: string) {
    setPath(next)
    setOffer(undefined)
  }
  async function look() {
    const route = `/models/open/${encodeURIComponent(provider)}`
    setOffer(await request<Offer>('POST', route, { path: path.trim() }))
  }
  async function pick() {
    const picked = await pickFolder?.({ title: 'Where is the model?' })
    if (picked) change(picked)
  }
  return (
    <section className="k-card models-pull">
      <div className="models-by-name">
        <Field
          label="Open a model by its place"
          value={path}
          onChange={change}
          placeholder="~/models/gemma-3-4b"
        />
        {pickFolder && <Btn onClick={() => void pick()}>Pick it</Btn>}
        {!offer && <Press label="Open" on={path.trim() !== ''} onPress={look} />}
        {offer && (
          <Press
            label={`Add ${offer.name}`}
            kind="go"
            onPress={() => addModel({ provider, path: path.trim() })}
          />
        )}
      </div>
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
