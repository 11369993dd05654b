import { isUtf8 } from 'node:buffer'
import { mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, relative } from 'node:path'
import { keptBytes } from '../folder/keep.ts'
import { safePlace } from '../normal/safe-place.ts'
import { unscrubText } from '../normal/scrub.ts'
import type { HelperCommit, HelperTurn, PlayConfig } from '../types/index.ts'
import { commitAgain } from './commits.ts'
import { isInGit } from './folder-files.ts'
import type { SharedIds } from './shared-ids.ts'

/**
 * Leaves a folder as a recorded run did: its files, and its commits anew. Answers the paths that it
 * didn’t touch: a recording may be anybody’s, and name places outside the folder.
 */
export function putBack(
  { recording, home }: PlayConfig,
  folder: string,
  { head, events }: HelperTurn,
  ids: SharedIds,
): string[] {
  const { changed, gone } = head.after
  const textBack = (text: string) => ids.echo(unscrubText(text, { home }))

  function replace(path: string, digest?: string): boolean {
    const place = safePlace(textBack(path), [folder])
    if (!place || isInGit(relative(folder, place))) return false
    try {
      // A script stays one that can be run.
      const mode = statSync(place, { throwIfNoEntry: false })?.mode
      // Another file may share the old one’s bytes by a second name.
      rmSync(place, { force: true })
      if (digest === undefined) return true
      const bytes = keptBytes(recording, digest)
      mkdirSync(dirname(place), { recursive: true })
      writeFileSync(place, isUtf8(bytes) ? textBack(bytes.toString()) : bytes, { mode })
      return true
    } catch {
      return false
    }
  }

  // A folder may stand where a file was.
  const refused = gone.filter((path) => !replace(path))
  for (const [path, digest] of Object.entries(changed)) {
    if (!replace(path, digest)) refused.push(path)
  }
  for (const [, kind, text] of events) {
    if (kind !== 'commit') continue
    const commit: HelperCommit = JSON.parse(textBack(text))
    if (!commitAgain(folder, commit)) refused.push(`the commit “${commit.message}”`)
  }
  return refused
}
