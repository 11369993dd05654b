import { AllRuns as Runs } from '#packages/parts/src/program/index.ts'
import { changesInbox } from '../views.ts'

/** What it did on messages, the newest first; `runs` is their path on the door. */
export function AllRuns({ runs }: { runs: string }) {
  const none = <p className="inbox-quiet">It hasn’t acted on a message yet.</p>
  return (
    <div className="inbox-scroll">
      <div className="inbox-page narrow">
        <Runs runs={runs} changes={changesInbox} none={none} />
      </div>
    </div>
  )
}
