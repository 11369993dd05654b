import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { canRun, helperBin, helperHome, type ToolWhere } from '#packages/os'
import { recordOf, textOf } from '../shared/fields.ts'
import { helperOf, programOf } from './table.ts'
import type { OwnInstall } from './types.ts'

/** Where the app’s own copy of a helper’s program lies, whether it is there or not. */
export function ownProgram(id: string, where: ToolWhere): string {
  return helperBin(id, programOf(id), { ...where, pkg: helperOf(id)?.pkg })
}

/** The app’s own copy, when it is whole. */
export function ownInstall(id: string, where: ToolWhere): OwnInstall | undefined {
  const pkg = helperOf(id)?.pkg
  if (!pkg) return undefined
  const home = helperHome(id, where)
  const bin = ownProgram(id, where)
  const version = canRun(bin) && versionIn(join(home, 'node_modules', pkg, 'package.json'))
  return version ? { version, bin, home } : undefined
}

function versionIn(manifest: string): string | undefined {
  try {
    return textOf(recordOf(readFileSync(manifest, 'utf8'))?.version)
  } catch {
    return undefined
  }
}
