import { notBuilt } from '../not-built.ts'
import type { Shell } from '../shell.ts'

/**
 * Opens the app window of the open home, which is `shell.window` from then on; the old one stays for
 * its caller to destroy. `at` is a place in the screens, "#/…".
 */
export function openWindow(shell: Shell, at?: string): void {
  notBuilt('openWindow', shell, at)
}
