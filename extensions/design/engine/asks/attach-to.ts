import { copyFileSync, mkdirSync } from 'node:fs'
import { basename, extname, join } from 'node:path'
import { type FunctionContext, TessaryError } from '#packages/contracts'
import { makeId } from '#packages/store'
import { isFile } from '../about/paths.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'

/**
 * Copies files that go with a request into the design, where its drawer finds them, and answers
 * their paths from its folder. One that is gone fails the call before any is copied.
 */
export function attachTo(
  project: Pick<DesignProject, 'dir'>,
  paths: string[] | undefined,
  { pathFor }: Pick<FunctionContext, 'pathFor'>,
): string[] {
  const sources = (paths ?? []).map((path) => pathFor(path, { reads: true }))
  const missing = sources.find((path) => !isFile(path))
  if (missing !== undefined) {
    const line = `${basename(missing)} isn’t there any more.`
    throw new TessaryError(line, { fix: 'Attach it again.', status: 400 })
  }
  if (sources.length > 0) mkdirSync(join(dirOf(project), 'refs'), { recursive: true })
  return sources.map((source) => {
    const file = `refs/${makeId('at')}${extname(source).toLowerCase()}`
    copyFileSync(source, join(dirOf(project), file))
    return file
  })
}
