import { freeNameOf, goingTurn, slugOf, stopRuns, titleFrom, withSession } from '#packages/programs'
import { makeId } from '#packages/store'
import { dropAsks } from '../../asks/drop-asks.ts'
import { lab } from '../../state/lab.ts'
import type { LabAutomation } from '../../types/automations.ts'
import { host } from '../host.ts'
import { changedAutomation, gate } from './gate.ts'
import { decided, findAutomation, folders, putAutomation } from './records.ts'

/** A new one from the person’s words: off, without a program yet. */
export function makeAutomation(want: string): LabAutomation {
  const record = putAutomation({
    id: makeId('au'),
    name: freeNameOf(slugOf(want), (name) => folders().exists(name)),
    title: titleFrom(want),
    about: '',
    made: lab().now(),
    trigger: null,
    approved: null,
    values: {},
    paused: true,
    changes: 0,
  })
  const opened = withSession(host(), record)
  changedAutomation(opened)
  return opened
}

export function renameAutomation(id: string, title: string): LabAutomation {
  const { looked } = gate().saveWorking(findAutomation(id), { title, by: 'person' })
  changedAutomation(looked.rec)
  return looked.rec
}

/** Stops what goes of it, and throws it away with all that it keeps. */
export function removeAutomation(id: string) {
  dropAutomation(findAutomation(id))
}

/** The folder goes last: by that the next start finds a removal that was cut off. */
export function dropAutomation(record: LabAutomation) {
  const { id, name } = record.trashed === undefined ? gate().trash(record) : record
  const { runs } = lab().e
  const turn = goingTurn(id)
  if (turn) runs.stop(turn.run)
  stopRuns(id, runs.stop)
  dropAsks('id', id)
  folders().remove(name)
  decided().forget(id)
  changedAutomation({ id })
}
