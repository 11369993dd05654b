import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { transform } from 'esbuild'
import type { Page } from 'playwright-core'
import type { PlatformWindow, Sender, WindowOptions } from '../../app/platform/types.ts'
import { addressInChrome, addressInShell, type chromeSessions } from './chrome-sessions.ts'

export interface ChromeWindow extends PlatformWindow {
  options: WindowOptions
  /** What the shell sent into its page: each channel with its words. */
  sent: unknown[][]
  page: Promise<Page>
}

interface WindowParts {
  sessions: ReturnType<typeof chromeSessions>
  /** Asked what the page asks through its bridge. */
  answer(from: Sender, channel: string, args: unknown[]): unknown
  /** Which window has the focus. */
  focus: { window: number }
}

/** A window that is a page of a Chrome. */
export function chromeWindow(
  id: number,
  options: WindowOptions,
  { sessions, answer, focus }: WindowParts,
): ChromeWindow {
  const events = new EventEmitter()
  const sent: unknown[][] = []
  let address = ''
  let status = 0
  let loading = false
  let destroyed = false

  const opening = openPage()
  // Whoever loads it is told.
  opening.catch(() => {})

  async function openPage() {
    // What the shell itself loads, nobody has to allow.
    const mayLoad = (to: string) => loading || options.mayGo(to)
    const page = await sessions.newPage(options.webPreferences.partition, mayLoad)
    if (options.webPreferences.preload) await addBridge(page)
    page.on('domcontentloaded', () => events.emit('ready'))
    page.on('close', destroy)
    page.on('popup', async (popup) => {
      options.onNewWindow(addressInShell(popup.url()))
      await popup.close()
    })
    page.on('response', (response) => {
      const request = response.request()
      if (request.isNavigationRequest() && request.frame() === page.mainFrame()) {
        status = response.status()
      }
    })
    page.on('framenavigated', (frame) => {
      if (frame !== page.mainFrame()) return
      address = addressInShell(frame.url())
      events.emit('navigated', address, status)
    })
    return page
  }

  async function addBridge(page: Page) {
    await page.exposeBinding('askShell', ({ frame }, channel: string, args: unknown[]) =>
      answer({ window: id, mainFrame: frame === page.mainFrame() }, channel, args),
    )
    await page.addInitScript(await bridgeScript())
  }

  function destroy() {
    if (destroyed) return
    destroyed = true
    events.emit('closed')
    opening.then((page) => page.close()).catch(() => {})
  }

  return {
    id,
    options,
    sent,
    page: opening,
    async load(to, { userAgent } = {}) {
      try {
        const page = await opening
        if (userAgent) {
          const devtools = await page.context().newCDPSession(page)
          await devtools.send('Network.setUserAgentOverride', { userAgent })
        }
        loading = true
        await page.goto(addressInChrome(to), { timeout: 0 })
      } catch (error) {
        if (!destroyed) throw error
      } finally {
        loading = false
      }
    },
    address: () => address,
    send(...words) {
      sent.push(words)
      opening
        .then((page) =>
          page.evaluate((words) => Reflect.get(globalThis, 'hearShell')?.(words), words),
        )
        .catch(() => {})
    },
    run: async (script) => (await opening).evaluate(script),
    picture: async () => (await opening).screenshot(),
    mute() {},
    show() {
      focus.window = id
    },
    focus() {
      focus.window = id
    },
    isFocused: () => focus.window === id && !destroyed,
    isMinimized: () => false,
    restore() {},
    destroy,
    isDestroyed: () => destroyed,
    on: (event, hear) => void events.on(event, hear),
  }
}

/** Runs in each page before its own scripts, as the shell’s preload does. */
async function bridgeScript() {
  const path = join(import.meta.dirname, '../../app/windows/bridge.ts')
  const source = readFileSync(path, 'utf8')
  const { code } = await transform(source, { loader: 'ts', format: 'iife', globalName: 'made' })
  return `if (window === top) (() => {
    ${code}
    const hearers = new Set()
    globalThis.hearShell = ([channel, ...words]) => {
      for (const hearer of hearers) if (hearer.channel === channel) hearer.hear(...words)
    }
    globalThis.tessary = made.bridge({
      invoke: (channel, ...args) => askShell(channel, args),
      on(channel, hear) {
        const hearer = { channel, hear }
        hearers.add(hearer)
        return () => void hearers.delete(hearer)
      },
      pathOf: (file) => '/dropped/' + file.name,
    })
  })()`
}
