import type { HelperId } from '#packages/helpers'
import { notHereYet } from '../not-here-yet.ts'
import type { ShownModel } from '../types.ts'
import type { DetectedHelper } from './detection.ts'

export function driven(id: string): id is HelperId {
  return id === 'claude-code' || id === 'codex'
}

export function helperName(id: HelperId): string {
  return id === 'codex' ? 'Codex' : 'Claude Code'
}

export function modelsOf(_id: HelperId, _seen?: DetectedHelper[]): ShownModel[] {
  return notHereYet('modelsOf')
}

/** Empty: any level passes. */
export function levelsOf(_id: HelperId, _seen?: DetectedHelper[]): string[] {
  return notHereYet('levelsOf')
}

export function defaultModel(_id: HelperId): string {
  return notHereYet('defaultModel')
}
