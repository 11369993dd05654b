import { basename } from 'node:path'
import { fieldsOf, recordsIn, textOf } from '../shared/fields.ts'
import { shownIn } from '../shared/paths.ts'
import type { HelperFile } from '../types.ts'

const STATES = new Map<unknown, HelperFile['state']>([
  ['add', 'new'],
  ['update', 'changed'],
  ['delete', 'deleted'],
])

/** The files of a change, as the project’s folder shows them. */
export function touchesOf(folder: string, changes: unknown): HelperFile[] {
  return recordsIn(changes).flatMap(({ path, kind }) => {
    const file = textOf(path)
    if (!file) return []
    const state = STATES.get(fieldsOf(kind).type ?? kind) ?? 'changed'
    return [{ path: shownIn(folder, file), state }]
  })
}

const DID = { new: 'Wrote', deleted: 'Deleted', changed: 'Changed' }
const WANTS = { new: 'Write', deleted: 'Delete', changed: 'Change' }

/** What was done to the files. */
export const changeWords = (files: readonly HelperFile[]) => inWords(files, DID)

/** The same as a request. */
export const changeRequest = (files: readonly HelperFile[]) => inWords(files, WANTS)

function inWords(files: readonly HelperFile[], verbs: typeof DID): string {
  const all = (state: HelperFile['state']) =>
    files.length > 0 && files.every((file) => file.state === state)
  const verb = all('deleted') ? verbs.deleted : all('new') ? verbs.new : verbs.changed
  if (files.length > 2) return `${verb} ${files.length} files`
  return `${verb} ${files.map(({ path }) => basename(path)).join(' and ') || 'files'}`
}
