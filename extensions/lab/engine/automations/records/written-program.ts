import { perEngine } from '#packages/engine'
import { lab } from '../../state/lab.ts'
import type { CompiledAutomation } from '../../types/automations.ts'
import { compileProgram } from './compile-program.ts'

/** Functions come and go with the apps, so what compiled a while ago may not any more. */
const FRESH_MS = 60_000
const MOST = 500

const programs = perEngine(() => new Map<string, { at: number; compiled: CompiledAutomation }>())

/** For the screens, which compile every program at each change. Undefined for a blank one. */
export function writtenProgram(source = ''): CompiledAutomation | undefined {
  if (source.trim() === '') return undefined
  const now = lab().now()
  const last = programs().get(source)
  if (last && now - last.at < FRESH_MS) return last.compiled
  if (programs().size >= MOST) programs().clear()
  const compiled = compileProgram(source)
  programs().set(source, { at: now, compiled })
  return compiled
}
