import { checkKernel, landlockOf } from './landlock.ts'
import { noSandbox, SANDBOX_EXEC, sandboxWay } from './sandbox-way.ts'
import { profileOf } from './seatbelt.ts'
import type { SandboxWay, WallSpec } from './types.ts'

/**
 * The command behind this device’s wall, to be started in its place. Refuses (403) where the
 * device has none, or one that can’t hold this wall.
 */
export async function walled(
  cmd: string,
  args: string[],
  wall: WallSpec,
  what: string,
): Promise<{ cmd: string; args: string[] }> {
  const way = await sandboxWay()
  if (way === 'landlock') await checkKernel(wall, what)
  return walledBy(way, cmd, args, wall, what)
}

/** `rules` are added to the end of a Mac’s profile. */
export function walledBy(
  way: SandboxWay,
  cmd: string,
  args: string[],
  wall: WallSpec,
  what: string,
  rules: string[] = [],
): { cmd: string; args: string[] } {
  if (!way) throw noSandbox(what)
  if (way === 'landlock') return landlockOf(cmd, args, wall, what)
  const profile = [profileOf(wall), ...rules].join('\n')
  return { cmd: SANDBOX_EXEC, args: ['-p', profile, cmd, ...args] }
}
