import { delimiter, dirname } from 'node:path'
import { helperEnv, helperPath } from '#packages/os'
import type { DriverOptions } from '../types.ts'

/** The environment with a folder’s programs before all others. */
export function withFirst<Env extends NodeJS.ProcessEnv>(
  folder: string | undefined,
  env: Env,
): Env {
  return folder === undefined ? env : { ...env, PATH: [folder, env.PATH].join(delimiter) }
}

/**
 * The environment of a helper that may be a script, as npm installs them: the Node that it came with
 * lies beside it, and ours is the last.
 */
export function scriptEnv(
  bin: string,
  base: NodeJS.ProcessEnv,
  where: Pick<DriverOptions, 'home' | 'env'>,
): Record<string, string> {
  const PATH = [dirname(bin), helperPath(base.PATH, where)].join(delimiter)
  return { ...helperEnv(base), PATH, NO_COLOR: '1' }
}
