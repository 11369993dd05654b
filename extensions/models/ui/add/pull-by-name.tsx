import { useState } from 'react'
import { type Problem, type Run, sizeWords } from '#packages/contracts'
import type { PullPeek } from '#packages/models'
import { Btn, Failed, Field, Pulse, request, usePress, useRead, useRested } from '#packages/ui'
import type { AddData } from '../../engine/types.ts'
import { tellAdded } from '../press-models.ts'

/** Fetches a model by its name in the provider’s own library, and tells before how big it is. */
export function PullByName({ provider }: { provider: string }) {
  const [name, setName] = useState('')
  const [run, setRun] = useState<string>()
  const { press, busy, problem } = usePress()
  const rested = useRested(name.trim())
  const path = `/models/peek/${encodeURIComponent(provider)}?name=${encodeURIComponent(rested)}`
  const { view: peek, problem: unread } = useRead<PullPeek>(rested ? path : undefined)
  const isReady = name.trim() !== '' && !busy

  async function fetchIt() {
    const route = `/models/pull/${encodeURIComponent(provider)}`
    const added = await request<AddData>('POST', route, { name: name.trim() })
    tellAdded(added)
    setRun(added.run)
    // The next name may be half typed.
    setName((typed) => (typed === name ? '' : typed))
  }
  const begin = () => isReady && press(fetchIt)
  return (
    <section className="k-card models-pull">
      <div className="models-by-name">
        <Field
          label="Fetch a model by its name"
          value={name}
          onChange={setName}
          onEnter={begin}
          placeholder="qwen3:8b"
        />
        <Btn kind="go" on={isReady} onClick={begin}>
          Fetch it
        </Btn>
      </div>
      {problem ? <Failed problem={problem} /> : run && <PullFailure key={run} run={run} />}
      {rested && !peek && !unread && <Pulse>Looking how big it is</Pulse>}
      {rested && unread && <p className="models-quiet">{unread.line}</p>}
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

/** Why a model that was on its way didn’t come. */
function PullFailure({ run }: { run: string }) {
  const { view } = useRead<Run | null>(`/runs/${encodeURIComponent(run)}`, changesRuns)
  return <Failed problem={view ? failureOf(view) : undefined} />
}

function changesRuns({ kind }: { kind: string }) {
  return kind === 'run'
}

function failureOf({ state, error }: Run): Problem | undefined {
  if (state !== 'interrupted') return state === 'failed' ? error : undefined
  return {
    line: 'The Tessary restarted before the model was here.',
    fix: 'Fetch it again: it goes on from there.',
  }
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
