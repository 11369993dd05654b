import { problemOf } from '#packages/contracts'
import { goingTurn, LANGUAGE, noteCutOff, stopRuns } from '#packages/programs'
import { inbox } from '../bound.ts'
import { foldedBy } from '../items/folds.ts'
import { unfold } from '../labels/refold.ts'
import { forYouBy, unmarkForYou } from '../views/for-you.ts'
import { stopPass } from './acting/backlog.ts'
import { forgetHeard } from './acting/heard.ts'
import { forgetUntold } from './acting/tried-again.ts'
import { host } from './host.ts'
import { changedAutomation, gate } from './records/gate.ts'
import { decided, findRecord, folderOf, folders, recordsOf } from './records/records.ts'

/**
 * Throws an automation away with all that it keeps; what it folded and picked is as it was. Its
 * folder goes last: by that the next start finds what was cut off.
 */
export function removeAutomation(id: string) {
  const { runs } = inbox().e
  stopPass(id)
  const { name } = gate().trash(findRecord(id))
  decided().forget(id)
  forgetHeard(id)
  forgetUntold(id)

  const turn = goingTurn(id)
  if (turn) runs.stop(turn.run)
  // A run under way would fold and pick on.
  stopRuns(id, runs.stop)
  unfold(foldedBy(id))
  unmarkForYou(forYouBy(id))
  folders().remove(name)
  changedAutomation(id)
}

/** Ends what an engine that was cut off left half done. */
export function tidyAutomations() {
  for (const automation of recordsOf()) {
    try {
      if (automation.trashed === undefined) {
        folderOf(automation).remove(LANGUAGE)
        noteCutOff(host(), automation)
      } else {
        removeAutomation(automation.id)
      }
    } catch (error) {
      inbox().e.log(`inbox: “${automation.title}” couldn’t be tidied up`, problemOf(error))
    }
  }
}
