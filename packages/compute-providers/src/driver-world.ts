import { release } from 'node:os'
import { present } from '#packages/contracts'
import { appHome, find } from '#packages/os'
import { Clock } from '#packages/store/light.ts'
import { fetchDownload } from './downloads.ts'
import { realExec } from './real-exec.ts'
import { readHost } from './sizes.ts'
import type { DriverOptions } from './types.ts'

/** All that a driver has of the world. */
export type DriverWorld = Required<DriverOptions>

export function driverWorld(options: DriverOptions): DriverWorld {
  const { platform = process.platform, env = process.env } = options
  return {
    platform,
    arch: process.arch,
    release: release(),
    env,
    home: appHome(env),
    exec: realExec,
    download: fetchDownload,
    room: readHost,
    now: Clock.now,
    find: (program) => find(program, { platform, env }),
    ...present(options),
  }
}

/** The macOS version that a Darwin release belongs to: 25 is macOS 26, 22 macOS 13. */
export function macosVersion(release: string): string {
  const darwin = darwinMajor(release)
  if (darwin >= 25) return String(darwin + 1)
  return darwin >= 20 ? String(darwin - 9) : `10.${darwin - 4}`
}

export function darwinMajor(release: string): number {
  return Number.parseInt(release, 10)
}
