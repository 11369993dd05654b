import { diskFiles, jsonFile } from '#packages/store'
import { ownDir } from '../places/folders.ts'
import { recordOf } from '../places/records.ts'

/**
 * A small JSON file of an experiment’s record that is the only copy of what the person set. One that is
 * damaged is laid aside before the next write; one that can’t be read isn’t written either.
 */
export function ownFile<Content>(
  pile: string,
  name: string,
  check: (json: unknown) => Content | undefined,
) {
  return jsonFile(diskFiles(ownDir(recordOf(pile))), name, check)
}
