import { realpathSync } from 'node:fs'
import { join } from 'node:path'
import { within } from '#packages/os'
import { fileStat, kindOf } from '../assets/asset-files.ts'

/** Where live models and their stills are links to what the 3D app keeps. */
const LINKED = /^(?:assets|\.design\/posters)\/[^/]+$/

/**
 * The full path of a file in a design’s folder; undefined when none is there. Whoever changes a
 * design could show any file of this computer by a link, so one that leads out must end at a 3D
 * model or its still.
 */
export function ownFile(dir: string, path: string): string | undefined {
  const file = join(dir, path)
  if (!fileStat(file)) return undefined
  const real = realpathSync.native(file)
  if (within(real, realpathSync.native(dir))) return file
  const kind = LINKED.test(path) && kindOf(real)
  return kind === (path.startsWith('assets/') ? 'model' : 'picture') ? file : undefined
}
