import { setTimeout as wait } from 'node:timers/promises'
import { messageOf } from '#packages/contracts'
import type { HostRequests } from '#packages/engine'
import type { PlatformWindow } from '../platform/types.ts'
import type { Shell } from '../shell.ts'

type RenderedPage = HostRequests['web.render']['value']

const WEB = /^https?:\/\//

/** Until a page that has loaded looks like itself. */
const SETTLE_MS = 600

/** Loads a page in a hidden window, and answers its HTML and a picture of it. One at a time. */
export async function renderPage(
  { platform, sessions, renderInTurn }: Pick<Shell, 'platform' | 'sessions' | 'renderInTurn'>,
  { url, picture, ua, partition, timeout }: Record<string, unknown>,
): Promise<RenderedPage> {
  const address = String(url ?? '')
  if (!WEB.test(address)) throw new Error('Only http and https pages are rendered.')
  const limitMs = Math.min(Math.max(Number(timeout) || 45_000, 5000), 120_000)
  const session = typeof partition === 'string' && partition ? partition : 'persist:lab-web'

  return renderInTurn(async () => {
    if (!sessions.has(session)) {
      sessions.add(session)
      const pages = platform.session(session)
      pages.setPermissions(() => false)
      pages.refuseDownloads()
    }
    const window = platform.makeWindow({
      width: 1280,
      height: 900,
      useContentSize: true,
      show: false,
      webPreferences: {
        partition: session,
        contextIsolation: true,
        sandbox: true,
        nodeIntegration: false,
        // An alert of a stranger’s page would stand before the person, from nowhere.
        disableDialogs: true,
      },
      // Other schemes would start programs of this computer.
      mayGo: (next) => WEB.test(next),
      onNewWindow() {},
    })
    const late = new AbortController()
    try {
      window.mute()
      const reading = readPage(window, address, { picture: Boolean(picture), ua: String(ua ?? '') })
      // A page whose script never rests would hold up all later ones.
      const tooLate = wait(limitMs, undefined, { signal: late.signal }).then(() => {
        throw new Error(`The page didn’t load in ${Math.round(limitMs / 1000)} s.`)
      })
      return await Promise.race([reading, tooLate])
    } finally {
      late.abort()
      window.destroy()
    }
  })
}

async function readPage(
  window: PlatformWindow,
  address: string,
  { picture, ua }: { picture: boolean; ua: string },
): Promise<RenderedPage> {
  let status = 200
  let arrived = false
  window.on('navigated', (_, navigated) => {
    arrived = true
    status = navigated || status
  })
  try {
    await window.load(address, ua ? { userAgent: ua } : {})
  } catch (error) {
    // A page that leads on by a script ends its own load, and our next script waits for where it led:
    // https://github.com/electron/electron/issues/17526
    if (!arrived || !messageOf(error).includes('ERR_ABORTED')) throw error
    await window.run('0')
  }
  await wait(SETTLE_MS)
  const html = String(await window.run('document.documentElement.outerHTML'))
  const png = picture ? (await window.picture()).toString('base64') : undefined
  return { url: window.address() || address, status, html, ...(png && { png }) }
}
