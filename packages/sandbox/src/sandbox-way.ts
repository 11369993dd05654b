import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { runProcess } from './run-process.ts'
import type { SandboxWay } from './types.ts'

/*
 * How this device walls a command in: a Mac by a profile for its own sandbox, Linux by our wall
 * helper, any other not at all.
 */

/** Refusals begin with it. */
export const NO_SANDBOX = 'No sandbox on this device yet'

/** With an older Landlock a file that is only open to reading can be emptied. */
export const LANDLOCK_ABI = 3

export const SANDBOX_EXEC = '/usr/bin/sandbox-exec'

const INSTALLED_WALL = '/usr/local/libexec/tessary-wall'

/** Settled once per process: a device that gains a sandbox is seen at the next start. */
export const sandboxWay = once(() => findWay(process.platform))

export async function sandboxed(): Promise<boolean> {
  return (await sandboxWay()) !== null
}

/** The refusal (403) where there is no sandbox; `what` is “Lab’s Python”, “a script”. */
export function noSandbox(what: string): TessaryError {
  return new TessaryError(`${NO_SANDBOX}: ${what} runs only inside one.`, { status: 403 })
}

export async function findWay(platform: string, helper = wallPath()): Promise<SandboxWay> {
  if (platform === 'linux') return (await landlockAbi(helper)) >= LANDLOCK_ABI ? 'landlock' : null
  if (platform !== 'darwin' || !existsSync(SANDBOX_EXEC)) return null
  const tried = ['-p', '(version 1)(allow default)', '/usr/bin/true']
  const { code } = await probe(SANDBOX_EXEC, tried, 30_000)
  return code === 0 ? 'seatbelt' : null
}

/** The version of Landlock that the wall helper reports; 0 when it can’t tell. */
export async function landlockAbi(helper = wallPath()): Promise<number> {
  const { code, out } = await probe(helper, ['--abi'], 10_000)
  return code === 0 && /^\d+$/.test(out.trim()) ? Number(out) : 0
}

/** Where the wall helper lies; a checkout has its own, built by scripts/build-wall.ts. */
export function wallPath(env: NodeJS.ProcessEnv = process.env): string {
  if (env.TESSARY_WALL) return env.TESSARY_WALL
  const built = join(import.meta.dirname, '../dist/tessary-wall')
  return env.TESSARY_PACKAGED !== '1' && existsSync(built) ? built : INSTALLED_WALL
}

function probe(cmd: string, args: string[], timeoutMs: number) {
  return runProcess(cmd, args, { cwd: '/', env: {}, timeoutMs })
}

function once<T>(make: () => T): () => T {
  let result: { value: T } | undefined
  return () => {
    result ??= { value: make() }
    return result.value
  }
}
