import type { Shell } from '../shell.ts'
import { openScreens } from './open-screens.ts'

/**
 * Opens the app window of the open home, which is `shell.window` from then on; the old one stays for
 * its caller to destroy. `at` is a place in the screens, "#/…".
 */
export function openWindow(shell: Shell, at = ''): void {
  const { who, home } = shell
  const window = openScreens(shell, {
    title: who ? `The Tessary · ${who}` : 'The Tessary',
    keepTitle: who !== '',
    // What the screens keep belongs to the home.
    ...(home.id !== 'default' && { partition: `persist:home-${home.id}` }),
    plugins: true,
    at,
  })
  shell.window = window
  window.on('closed', () => {
    if (shell.window === window) shell.window = undefined
  })
  window.on('command', (name) => {
    if (name === 'browser-backward') window.send('tessary:go', 'back', false)
    if (name === 'browser-forward') window.send('tessary:go', 'forward', false)
  })
}
