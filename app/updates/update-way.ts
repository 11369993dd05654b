import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, parseJson } from '#packages/contracts'
import type { Platform } from '../platform/types.ts'
import type { UpdateShell, UpdateWay } from './types.ts'

/** How this build brings itself up to date; undefined when it can’t. */
export function updateWay(
  { packaged, system, env, paths }: Pick<Platform, 'packaged' | 'system' | 'env' | 'paths'>,
  { has }: Pick<UpdateShell, 'has'>,
): UpdateWay | undefined {
  if (!packaged) return undefined
  if (system === 'win32') return 'updater'
  if (system === 'darwin') {
    if (isSigned(paths.resources)) return 'updater'
    return /\.app\/Contents\/MacOS\/[^/]+$/.test(paths.program) ? 'swap' : undefined
  }
  if (env.APPIMAGE) return 'updater'
  return has('dpkg') && has('pkexec') ? 'deb' : undefined
}

/** The platform’s updater takes no other build of a Mac. */
function isSigned(resources: string) {
  try {
    const record = parseJson(readFileSync(join(resources, 'signing.json'), 'utf8'))
    return isRecord(record) && record.signed === true
  } catch {
    return false
  }
}
