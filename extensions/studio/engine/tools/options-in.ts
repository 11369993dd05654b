import type { Steadying, Turn } from '../types/media.ts'
import type { SaveMode } from '../types/tool.ts'

/*
 * What tools and edits are asked alike, out of unchecked options.
 */

export function modeIn(asked: unknown): SaveMode {
  return asked === 'replace' || asked === 'stash' ? asked : 'new'
}

export function turnIn(asked: unknown): Turn {
  return oneOf<Turn>(asked, [90, 180, 270]) ?? 0
}

export function steadyingIn(asked: unknown): Steadying | undefined {
  return oneOf<Steadying>(asked, ['light', 'medium', 'strong'])
}

/** What was asked for when it is one of the choices. */
export function oneOf<Choice>(asked: unknown, choices: readonly Choice[]): Choice | undefined {
  return choices.find((choice) => choice === asked)
}
