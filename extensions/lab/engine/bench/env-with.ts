import { basename, join } from 'node:path'
import { pythonIn, sharedEnv } from '#packages/sandbox'
import { lab } from '../state/lab.ts'
import type { Bench, BenchEnv } from '../types/bench.ts'
import { uvSettings } from './base.ts'

/** The base with these packages over it, which all who want the same ones share. */
export async function envWith(paths: Bench['paths'], packages: string[]): Promise<BenchEnv> {
  const base = plainEnv(paths.base)
  if (packages.length === 0) return base
  const { e, log, closed } = lab()
  const { dir, venv, python } = await sharedEnv(paths.envRoot, packages, {
    who: 'Lab',
    home: e.store.paths.home,
    base: paths.base,
    env: uvSettings(paths),
    signal: closed,
    log,
  })
  return { name: basename(dir), dir, python, venvs: [venv, ...base.venvs] }
}

export function plainEnv(dir: string): BenchEnv {
  return { name: 'base', dir, python: pythonIn(dir), venvs: [join(dir, '.venv')] }
}
