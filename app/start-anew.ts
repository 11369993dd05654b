import type { Platform } from './platform/types.ts'

/**
 * Quits, and starts the app once more: without the arguments of this start, since a link among them
 * would be opened again.
 */
export function startAnew(platform: Platform): void {
  const { packaged, env, paths } = platform
  // What runs of an AppImage is gone once it has quit:
  // https://github.com/electron-userland/electron-builder/issues/1727
  platform.relaunch(packaged ? env.APPIMAGE || paths.program : undefined)
  platform.quit()
}
