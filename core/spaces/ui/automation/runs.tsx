import { useState } from 'react'
import { ProgramRuns } from '#packages/parts/src/program/index.ts'
import { Btn, Loaded, useRead } from '#packages/ui'
import type { RunView } from '../../engine/types.ts'
import { changesSpaces } from '../views.ts'

const STEP = 20

/** What it did, the newest first; `runs` is their path on the door. */
export function AllRuns({ runs }: { runs: string }) {
  const [limit, setLimit] = useState(STEP)
  const reading = useRead<{ runs: RunView[]; more: boolean }>(
    `${runs}?limit=${limit}`,
    changesSpaces,
  )
  return (
    <div className="spaces-scroll">
      <Loaded reading={reading} doing="Reading its runs">
        {({ runs: list, more }) => (
          <div className="spaces-page plain">
            {list.length === 0 && <p className="spaces-quiet">It hasn’t run yet.</p>}
            <ProgramRuns list={list} runs={runs} />
            {more && (
              <Btn kind="quiet sm" onClick={() => setLimit(limit + STEP)}>
                Earlier runs
              </Btn>
            )}
          </div>
        )}
      </Loaded>
    </div>
  )
}
