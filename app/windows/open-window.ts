import { placesOf } from '../places.ts'
import type { WindowOptions } from '../platform/types.ts'
import type { Shell } from '../shell.ts'
import { mayGo, openOutside, startPage } from './may-go.ts'

const MAC_FRAME = { titleBarStyle: 'hidden', trafficLightPosition: { x: 14, y: 12 } } as const
const OTHER_FRAME = { autoHideMenuBar: true }

/**
 * Opens the app window of the open home, which is `shell.window` from then on; the old one stays for
 * its caller to destroy. `at` is a place in the screens, "#/…".
 */
export function openWindow(shell: Shell, at = ''): void {
  const { platform, who, home } = shell
  const isFirst = home.id === 'default'
  const window = platform.makeWindow({
    ...windowLook(platform.system),
    title: who ? `The Tessary · ${who}` : 'The Tessary',
    keepTitle: who !== '',
    webPreferences: {
      preload: placesOf(platform).preload,
      // What the screens keep belongs to the home.
      ...(isFirst ? {} : { partition: `persist:home-${home.id}` }),
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      plugins: true,
    },
    mayGo: (address) => mayGo(platform, address),
    onNewWindow: (address) => openOutside(platform, address),
  })
  shell.window = window
  window.on('ready', window.show)
  window.on('closed', () => {
    if (shell.window === window) shell.window = undefined
  })
  window.on('command', (name) => {
    if (name === 'browser-backward') window.send('tessary:go', 'back', false)
    if (name === 'browser-forward') window.send('tessary:go', 'forward', false)
  })

  const page = startPage(platform)
  if (at.startsWith('#/')) page.hash = at
  window.load(page.href).catch((error) => console.error('opening the window', error))
}

/** The frame of every window, shown once its page is. */
export function windowLook(
  system: string,
): Omit<WindowOptions, 'webPreferences' | 'mayGo' | 'onNewWindow'> {
  return {
    width: 1440,
    height: 900,
    minWidth: 1180,
    minHeight: 740,
    show: false,
    backgroundColor: '#0c0d0f',
    ...(system === 'darwin' ? MAC_FRAME : OTHER_FRAME),
  }
}
