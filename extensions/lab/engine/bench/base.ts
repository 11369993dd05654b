import { existsSync } from 'node:fs'
import { copyFile, mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { ENV_MARKER, OWN_PYTHON, pythonEnv, pythonIn, runProcess } from '#packages/sandbox'
import { assetPath } from '#packages/store'
import { lab } from '../state/lab.ts'
import type { Bench } from '../types/bench.ts'

/*
 * The environment below all others: Python with what the guide promises, made once for each home.
 */

const ASSETS = 'extensions/lab/engine/bench'
/** For each of uv’s steps. */
const INSTALL_MS = 3 * 3_600_000
const MEASURE_MS = 20_000

export function isBaseReady(base: string): boolean {
  return existsSync(join(base, '.venv', ENV_MARKER)) && existsSync(pythonIn(base))
}

/** Made with the app, by `lock-base.ts`. Throws when this app came without it. */
export function baseLock(): string {
  const lock = assetPath(`${ASSETS}/base.lock`)
  if (existsSync(lock)) return lock
  throw new TessaryError('This app came without the list of what Lab’s Python needs.', {
    fix: 'Install the app again.',
    detail: `${lock} isn’t there`,
  })
}

export async function makeBase(paths: Bench['paths'], signal: AbortSignal) {
  const requirements = baseLock()
  // A uv that a crash left behind may still write there.
  await rm(paths.base, { recursive: true, force: true, maxRetries: 5 })
  await mkdir(paths.base, { recursive: true })
  // Before the marker, with which the base counts as whole.
  await copyFile(assetPath(`${ASSETS}/requirements-base.txt`), join(paths.base, 'requirements.txt'))
  await pythonEnv(paths.base, [], {
    who: 'Lab',
    home: lab().e.store.paths.home,
    python: OWN_PYTHON,
    requirements,
    marker: ENV_MARKER,
    env: uvSettings(paths),
    timeoutMs: INSTALL_MS,
    signal,
  })
}

/** What each of uv’s steps for the bench is told. */
export function uvSettings({ uvCache }: Bench['paths']): Record<string, string> {
  // Linux’s usual build of PyTorch brings gigabytes for NVIDIA’s cards:
  // https://docs.astral.sh/uv/guides/integration/pytorch
  const settings = { UV_CACHE_DIR: uvCache }
  return process.platform === 'linux' ? { ...settings, UV_TORCH_BACKEND: 'cpu' } : settings
}

/** The bytes of the base and uv’s cache, which share most files; undefined when they can’t be told. */
export async function baseBytes({ base, uvCache }: Bench['paths']): Promise<number | undefined> {
  const options = { cwd: '/', env: { PATH: '/usr/bin:/bin' }, timeoutMs: MEASURE_MS }
  const { code, out } = await runProcess('du', ['-sk', base, uvCache], options)
  if (code !== 0 && !out) return undefined
  const sizes = out.split('\n').map((line) => Number(line.split('\t', 1)[0]) || 0)
  return sizes.reduce((all, size) => all + size, 0) * 1024
}
