import { useState } from 'react'
import type { PullPeek } from '#packages/models'
import { sizeWords } from '#packages/parts/src/chat/size-words.ts'
import { Btn, Field, Press, Pulse, request, say, useRead, useRested } from '#packages/ui'
import type { AddData } from '../../engine/types.ts'

/** Fetches a model by its name in the provider’s own library, and tells before how big it is. */
export function PullByName({ provider }: { provider: string }) {
  const [name, setName] = useState('')
  const rested = useRested(name.trim())
  const path = `/models/peek/${encodeURIComponent(provider)}?name=${encodeURIComponent(rested)}`
  const { view: peek, problem } = useRead<PullPeek>(rested ? path : undefined)

  async function fetchIt() {
    const route = `/models/pull/${encodeURIComponent(provider)}`
    const { line } = await request<AddData>('POST', route, { name: name.trim() })
    say({ line })
    setName('')
  }
  return (
    <section className="k-card models-pull">
      <div className="models-by-name">
        <Field
          label="Fetch a model by its name"
          value={name}
          onChange={setName}
          placeholder="qwen3:8b"
        />
        <Press label="Fetch it" kind="go" on={name.trim() !== ''} onPress={fetchIt} />
      </div>
      {rested && !peek && !problem && <Pulse>Looking how big it is</Pulse>}
      {rested && peek && <p className="models-quiet">{peekWords(peek)}</p>}
      {rested && peek && peek.sizes.length > 1 && (
        <div className="models-presses">
          {peek.sizes.map(({ name: other, bytes }) => (
            <Btn key={other} kind="sm" on={other !== peek.name} onClick={() => setName(other)}>
              {other}
              {bytes && <small>{sizeWords(bytes)}</small>}
            </Btn>
          ))}
        </div>
      )}
    </section>
  )
}

function peekWords({ bytes, memory, fits, mac, minutes }: PullPeek) {
  if (bytes === null) return 'How big it is can’t be told.'
  return [
    `${sizeWords(bytes)} to fetch`,
    mac.free !== null && `${sizeWords(mac.free)} free here`,
    memory && `needs ${sizeWords(memory)} of ${sizeWords(mac.memory)} memory`,
    fits === false && 'too big for this computer',
    minutes && `about ${minutes} min`,
  ]
    .filter(Boolean)
    .join(' · ')
}
