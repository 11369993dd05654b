import { type ReactNode, useState } from 'react'
import type { EngineEvent } from '#packages/contracts'
import { Loaded, Press, request, useRead } from '#packages/ui'
import type { ShownRun } from '../types.ts'
import { ProgramRuns } from './runs.tsx'

const FIRST = 20
const STEP = 100

interface Runs {
  runs: ShownRun[]
  more: boolean
}

/** All that an automation did, the newest first; `runs` is their path on the door. */
export function AllRuns(props: {
  runs: string
  changes(event: EngineEvent): boolean
  /** Stands there while it did nothing. */
  none: ReactNode
}) {
  const { runs, changes, none } = props
  const reading = useRead<Runs>(`${runs}?limit=${FIRST}`, changes)
  /** With all that stood here then: new runs push none out of the list. */
  const [earlier, setEarlier] = useState<Runs>()
  return (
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
          <>
            {!last && none}
            <ProgramRuns list={list} runs={runs} />
            {(earlier ?? newest).more && (
              <footer>
                <Press kind="quiet sm" label="Earlier runs" onPress={readOn} />
              </footer>
            )}
          </>
        )
      }}
    </Loaded>
  )
}
