import { notHereYet } from '../not-here-yet.ts'

/** What a tool use works on, in words; empty when nothing. */
export function targetOf(_tool: string, _input: unknown = {}, _folder = ''): string {
  return notHereYet('targetOf')
}

/** The name under which a helper’s tool use is shown. */
export function toolOf(_tool: string, _input?: unknown): string {
  return notHereYet('toolOf')
}

/** The path as it reads in the folder. */
export function inside(_path: string, _folder: string): string {
  return notHereYet('inside')
}
