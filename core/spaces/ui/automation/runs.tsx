import { useState } from 'react'
import { ProgramRuns } from '#packages/parts/src/program/index.ts'
import { Loaded, Press, request, useRead } from '#packages/ui'
import type { RunView } from '../../engine/types.ts'
import { changesSpaces } from '../views.ts'

const FIRST = 20
const STEP = 100

interface Runs {
  runs: RunView[]
  more: boolean
}

/** What it did, the newest first; `runs` is their path on the door. */
export function AllRuns({ runs }: { runs: string }) {
  const reading = useRead<Runs>(`${runs}?limit=${FIRST}`, changesSpaces)
  /** With all that stood here then: new runs push none out of the list. */
  const [earlier, setEarlier] = useState<Runs>()
  return (
    <div className="spaces-scroll">
      <Loaded reading={reading} doing="Reading its runs">
        {(newest) => {
          const ids = new Set(newest.runs.map(({ id }) => id))
          const list = [...newest.runs, ...(earlier?.runs ?? []).filter(({ id }) => !ids.has(id))]
          const last = list.at(-1)

          async function readOn() {
            const next = await request<Runs>('GET', `${runs}?limit=${STEP}&before=${last?.at}`)
            setEarlier({ runs: [...list, ...next.runs], more: next.more })
          }
          return (
            <div className="spaces-page plain">
              {!last && <p className="spaces-quiet">It hasn’t run yet.</p>}
              <ProgramRuns list={list} runs={runs} />
              {(earlier ?? newest).more && (
                <footer>
                  <Press kind="quiet sm" label="Earlier runs" onPress={readOn} />
                </footer>
              )}
            </div>
          )
        }}
      </Loaded>
    </div>
  )
}
