import type { NodeOf } from '../graph.ts'
import { notHereYet } from '../not-here-yet.ts'
import type { ChatStep, StepEnd } from './types.ts'

/** `model` is asked at each ask, and throws when none is chosen. */
export async function runLlm(
  _prompt: string,
  _returns: NodeOf<'llm'>['returns'],
  _chat: ChatStep,
  _model: () => string,
  _files: readonly string[],
): Promise<StepEnd> {
  return notHereYet('runLlm')
}

/** The absolute paths that a step’s files name; throws when the value is no list of paths. */
export function pathsOf(_files: unknown, _cwd: string): string[] {
  return notHereYet('pathsOf')
}
