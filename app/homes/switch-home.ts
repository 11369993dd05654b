import { type Home, openedHome } from '#packages/store/light.ts'
import { startEngineSoon } from '../engine/start-engine.ts'
import type { Shell } from '../shell.ts'
import { openWindow } from '../windows/open-window.ts'

/**
 * Makes another home the open one, with an engine and a window of its own. Until that window opens,
 * what the old one asks is about the old home.
 */
export async function switchTo(
  shell: Shell,
  home: Home,
  { locked }: { locked: boolean },
): Promise<void> {
  await shell.stopEngine?.()
  // Only the mark of the time would be missing: no reason to stay without an engine.
  const opened = await openedHome(shell.base, home.id, shell.keys).catch(() => home)
  await startEngineSoon(shell, opened)

  shell.home = opened
  shell.locked = locked
  const before = shell.window
  openWindow(shell)
  before?.destroy()
}
