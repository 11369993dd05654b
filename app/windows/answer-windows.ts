import { isAbsolute } from 'node:path'
import { isRecord } from '#packages/contracts'
import { done, NOT_NOW } from '../homes/answers.ts'
import type { Sender } from '../platform/types.ts'
import { isOurs, type Shell } from '../shell.ts'
import { startAnew } from '../start-anew.ts'
import { openMachine } from './open-machine.ts'
import { pickFiles, pickFolder, pickSavePath } from './pick-files.ts'
import { thumbnailOf } from './thumbnail.ts'

/** Answers what pages ask but for homes, links and updates. */
export function answerWindows(shell: Shell): void {
  const { platform, token, machineWindows, windows } = shell

  platform.handle('tessary:engine', ({ window }) =>
    machineWindows.engineFor(
      window,
      shell.locked
        ? { url: null, token: '', locked: true }
        : { url: shell.engine?.url ?? null, token },
    ),
  )
  platform.handle('tessary:open-machine', (from, machine) => {
    if (!isOurs(shell, from) || shell.locked || typeof machine !== 'string') return NOT_NOW
    return done(() => openMachine(shell, machine))
  })

  for (const [channel, pick] of [
    ['tessary:pick-folder', pickFolder],
    ['tessary:pick-files', pickFiles],
    ['tessary:save-file', pickSavePath],
  ] as const) {
    platform.handle(channel, ({ window }, options) =>
      pick(platform, isRecord(options) ? options : {}, windows.get(window)),
    )
  }

  platform.handle('tessary:thumb', (_, path, size) =>
    typeof path === 'string' && isAbsolute(path) ? thumbnailOf(platform, path, sideOf(size)) : null,
  )
  platform.handle('tessary:share', (from, options) => share(shell, from, options))
  platform.handle('tessary:login-item', (_, on) => {
    // Linux has no such setting for us.
    const can = platform.packaged && ['darwin', 'win32'].includes(platform.system)
    if (can && typeof on === 'boolean') platform.setOpensAtLogin(on)
    return { on: can && platform.opensAtLogin(), can }
  })
  platform.handle('tessary:relaunch', () => startAnew(platform))
}

/** In pixels. */
function sideOf(size: unknown) {
  const side = Math.round(Number(size)) || 96
  return Math.min(Math.max(side, 32), 512)
}

/** Answers whether the menu was shown. */
function share({ platform, windows }: Shell, from: Sender, options: unknown) {
  const window = windows.get(from.window)
  const address = isRecord(options) ? options.url : undefined
  const isOnWeb = typeof address === 'string' && /^https?:\/\//.test(address)
  if (platform.system !== 'darwin' || !window || !isOnWeb) return false
  platform.share(address, window)
  return true
}
