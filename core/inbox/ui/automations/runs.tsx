import { useState } from 'react'
import { ProgramRuns, type ShownRun } from '#packages/parts/src/program/index.ts'
import { Btn, Loaded, useRead } from '#packages/ui'
import { changesInbox } from '../views.ts'

const STEP = 20
const MOST = 500

/** What it did on messages, the newest first; `runs` is their path on the door. */
export function AllRuns({ runs }: { runs: string }) {
  const [limit, setLimit] = useState(STEP)
  const reading = useRead<{ runs: ShownRun[] }>(`${runs}?limit=${limit}`, changesInbox)
  return (
    <div className="inbox-scroll">
      <div className="inbox-page narrow">
        <Loaded reading={reading} doing="Reading its runs">
          {({ runs: list }) => (
            <>
              {list.length === 0 && (
                <p className="inbox-quiet">It hasn’t acted on a message yet.</p>
              )}
              <ProgramRuns list={list} runs={runs} />
              {list.length === limit && limit < MOST && (
                <Btn kind="quiet sm" onClick={() => setLimit(Math.min(MOST, limit * 5))}>
                  Earlier runs
                </Btn>
              )}
            </>
          )}
        </Loaded>
      </div>
    </div>
  )
}
