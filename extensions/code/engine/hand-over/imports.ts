import { notHereYet } from '../not-here-yet.ts'
import type { CodeImport } from '../types.ts'

/** Answers at once; `add` adds the folder as a project once it is here and answers its id. */
export async function startImport(
  _repo: string,
  _parent: string | undefined,
  _add: (folder: string) => Promise<string>,
): Promise<CodeImport> {
  return notHereYet('startImport')
}

export function importOf(_id: string): CodeImport | undefined {
  return notHereYet('importOf')
}

/** Ends and forgets every import. */
export function forgetImports(): void {
  notHereYet('forgetImports')
}
