import { badInput, present } from '#packages/contracts'
import {
  type FileEdits,
  type GateLook,
  goingTurn,
  PROGRAM,
  type ProgramRevision,
  type ProgramTrigger,
  stopRuns,
} from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { spaces } from '../bound.ts'
import { arm, disarm, forgetSeen } from './arm.ts'
import { compile } from './compile.ts'
import { gate } from './gate.ts'
import { findRecord, recordsOf } from './records.ts'
import { checkTrigger } from './trigger.ts'
import { withTrigger } from './with-trigger.ts'

/* What the person does with an automation, by its space and name. */

export function saveByPerson(
  space: string,
  name: string,
  files: FileEdits,
): GateLook<SpaceAutomation> {
  return gate().saveByPerson(findRecord(space, name), files)
}

/** Writes another `when()` into the program; null takes it out. */
export function setTrigger(
  space: string,
  name: string,
  asked: ProgramTrigger | null,
): GateLook<SpaceAutomation> {
  const record = findRecord(space, name)
  const trigger = asked && present({ ...asked, every: asked.every?.trim().toLowerCase() })
  checkTrigger(trigger)
  // Alone, so that what else is wrong with the program keeps nobody from changing this.
  const start = withTrigger('', trigger)
  const compiled = start.trim() === '' ? undefined : compile(start)
  if (compiled && !compiled.ok) {
    throw badInput(compiled.problems[0]?.message ?? 'A program can’t start on that.')
  }
  const { files } = gate().look(record)
  return saveByPerson(space, name, { [PROGRAM]: withTrigger(files[PROGRAM] ?? '', trigger) })
}

/** With the hash of what was shown, only that. */
export function approve(
  space: string,
  name: string,
  hash?: string,
): { rec: SpaceAutomation; revision: ProgramRevision } {
  return gate().approve(findRecord(space, name), hash)
}

/** The approved revision when no number is given. */
export function putBack(
  space: string,
  name: string,
  number?: number,
): { rec: SpaceAutomation; number: number } {
  return gate().putBack(findRecord(space, name), number)
}

export function setPaused(space: string, name: string, paused: boolean): SpaceAutomation {
  return gate().setPaused(findRecord(space, name), paused)
}

export function setValues(
  space: string,
  name: string,
  values: Record<string, unknown>,
): SpaceAutomation {
  return gate().setValues(findRecord(space, name), values)
}

export function trash(space: string, name: string): SpaceAutomation {
  const record = findRecord(space, name)
  stopWork(record)
  const trashed = gate().trash(record)
  forgetSeen(record)
  return trashed
}

/** Ends what goes on in its folder, which is about to move. */
function stopWork({ id }: SpaceAutomation) {
  const { runs } = spaces().e
  stopRuns(id, runs.stop)
  const turn = goingTurn(id)
  if (turn) runs.stop(turn.run)
}

/** While a space is in the trash, none of its automations starts. */
export function pauseAll(space: string): void {
  // Their records stay as they are, so that the person’s own pauses outlast the trash.
  for (const record of recordsOf(space)) {
    disarm(record)
    stopWork(record)
  }
}

/** They run as they did before `pauseAll`. */
export function resumeAll(space: string): void {
  armApproved(space)
}

/** Arms what the person approved, of one space or of all. One that can’t be read keeps no other. */
export function armApproved(space?: string): void {
  for (const record of recordsOf(space)) {
    try {
      const { rec, gate: state } = gate().look(record)
      if (state === 'approved') arm(rec)
    } catch (error) {
      spaces().e.log(`spaces: ${record.name} doesn’t start on its own now`, error)
    }
  }
}
