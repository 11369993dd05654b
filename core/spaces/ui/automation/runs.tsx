import { AllRuns as Runs } from '#packages/parts/src/program/index.ts'
import { changesSpaces } from '../views.ts'

/** What it did, the newest first; `runs` is their path on the door. */
export function AllRuns({ runs }: { runs: string }) {
  const none = <p className="spaces-quiet">It hasn’t run yet.</p>
  return (
    <div className="spaces-scroll">
      <div className="spaces-page plain">
        <Runs runs={runs} changes={changesSpaces} none={none} />
      </div>
    </div>
  )
}
