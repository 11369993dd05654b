import type { FileEdits, GateLook, ProgramRevision, ProgramTrigger } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'

/* What the person does with an automation, by its space and name. */

export function saveByPerson(
  _space: string,
  _name: string,
  _files: FileEdits,
): GateLook<SpaceAutomation> {
  return notHereYet('saveByPerson')
}

/** Writes another `when()` into the program; null takes it out. */
export function setTrigger(
  _space: string,
  _name: string,
  _trigger: ProgramTrigger | null,
): GateLook<SpaceAutomation> {
  return notHereYet('setTrigger')
}

export function approve(
  _space: string,
  _name: string,
): { rec: SpaceAutomation; revision: ProgramRevision } {
  return notHereYet('approve')
}

/** The approved revision when no number is given. */
export function putBack(
  _space: string,
  _name: string,
  _number?: number,
): { rec: SpaceAutomation; number: number } {
  return notHereYet('putBack')
}

export function setPaused(_space: string, _name: string, _paused: boolean): SpaceAutomation {
  return notHereYet('setPaused')
}

export function setValues(
  _space: string,
  _name: string,
  _values: Record<string, unknown>,
): SpaceAutomation {
  return notHereYet('setValues')
}

export function trash(_space: string, _name: string): SpaceAutomation {
  return notHereYet('trash')
}

/** While a space is in the trash, none of its automations starts. */
export function pauseAll(_space: string): void {
  notHereYet('pauseAll')
}

/** They run as they did before `pauseAll`. */
export function resumeAll(_space: string): void {
  notHereYet('resumeAll')
}
