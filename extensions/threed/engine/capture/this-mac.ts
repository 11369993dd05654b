import { existsSync } from 'node:fs'
import { homedir, release } from 'node:os'
import type { Programs } from '#packages/engine'
import { perEngine } from '#packages/engine'
import { assetPath } from '#packages/store'

/** What the small tools meet of this computer. */
export interface ThisMac {
  platform: string
  /** The major version of its kernel: Darwin 23 is macOS 14. */
  darwin: number
  exec: Programs['exec']
  /** The program that walls others in. */
  sandbox: string
  /** The folder of the tools’ sources. */
  sources: string
  /** The person’s own folder. */
  home: string
}

/** A test puts another Mac in its place. */
export const thisMac = perEngine(
  (e): ThisMac => ({
    platform: process.platform,
    darwin: Number.parseInt(release(), 10),
    exec: e.programs.exec,
    sandbox: '/usr/bin/sandbox-exec',
    sources: assetPath('extensions/threed/engine/capture'),
    home: homedir(),
  }),
)

/** Whether it is a Mac with a wall: no tool runs without one. */
export function hasWall(): boolean {
  const { platform, sandbox } = thisMac()
  return platform === 'darwin' && existsSync(sandbox)
}
