import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'
import { canRun, findOnPath } from '#packages/os'
import type { ConnectCore } from '../types.ts'

/** Where Homebrew puts it. */
const PLACES = ['/opt/homebrew/bin', '/usr/local/bin']

/**
 * The Google program’s path. Where `TESSARY_GOG` is set, only that file counts. An environment that
 * is the engine’s own is often short of folders, so the usual ones are looked through too.
 */
export function findGog(env: ConnectCore['env'], isOwn: boolean): string | undefined {
  const configured = env.TESSARY_GOG
  if (configured) return canRun(configured) ? configured : undefined
  const usual = isOwn ? [...PLACES, join(env.HOME ?? homedir(), '.local', 'bin')] : []
  const PATH = [env.PATH ?? '', ...usual].join(delimiter)
  return findOnPath('gog', { env: { ...env, PATH } }) ?? undefined
}
