import { isRecord } from '#packages/contracts'
import { ownFile } from '../../fence/own-file.ts'
import type { KeptNote } from '../../types/shelf.ts'

/** What was ever kept of an experiment, the latest last. */
export function keptIn(pile: string): KeptNote[] {
  const notes = notesFile(pile).read() ?? []
  return notes.filter(
    (note): note is KeptNote =>
      isRecord(note) && typeof note.kind === 'string' && typeof note.name === 'string',
  )
}

export function noteKept(pile: string, note: KeptNote) {
  const file = notesFile(pile)
  file.write([...(file.read() ?? []), note])
}

function notesFile(pile: string) {
  return ownFile<unknown[]>(pile, 'kept.json', (json) => (Array.isArray(json) ? json : undefined))
}
