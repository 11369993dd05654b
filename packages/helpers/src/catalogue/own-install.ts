import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { canRun, helperBin, helperHome, type ToolWhere } from '#packages/os'
import { recordOf, textOf } from '../shared/fields.ts'
import type { OwnInstall } from './types.ts'

/** The helpers that the app gets itself, with npm. */
const PACKAGES = new Map([
  ['claude-code', { pkg: '@anthropic-ai/claude-code', program: 'claude' }],
  ['codex', { pkg: '@openai/codex', program: 'codex' }],
])

export function packageOf(id: string): string | undefined {
  return PACKAGES.get(id)?.pkg
}

/** The app’s own copy, when it is whole. */
export function ownInstall(id: string, where: ToolWhere): OwnInstall | undefined {
  const own = PACKAGES.get(id)
  if (!own) return undefined
  const { pkg, program } = own
  const home = helperHome(id, where)
  const bin = helperBin(id, program, { ...where, pkg })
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
