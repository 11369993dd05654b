import { pathToFileURL } from 'node:url'
import { type ChromeTab, wallPage } from '#packages/engine'

const LOAD_MS = 30_000

/** https://chromedevtools.github.io/devtools-protocol/tot/Runtime/#method-evaluate */
interface Evaluated<Value> {
  result: { value: Value }
  exceptionDetails?: { text?: string; exception?: { description?: string } }
}

export interface PageLook {
  w: number
  h: number
  /** Without a background. */
  clear?: boolean
}

/**
 * Opens the page of a model and waits until it is loaded. Throws when it can’t be. It reads its own folder
 * alone: a GLB from elsewhere may name any file as its texture.
 */
export async function openModel(tab: ChromeTab, page: string, { w, h, clear }: PageLook) {
  await tab.send('Page.enable')
  const metrics = { width: w, height: h, deviceScaleFactor: 1, mobile: false }
  await tab.send('Emulation.setDeviceMetricsOverride', metrics)
  if (clear) {
    const color = { r: 0, g: 0, b: 0, a: 0 }
    await tab.send('Emulation.setDefaultBackgroundColorOverride', { color })
  }
  const { href: url } = pathToFileURL(page)
  const folder = new URL('.', url).href
  await wallPage(tab, (address) => address.startsWith(folder) || /^(blob|data):/.test(address))
  const loaded = tab.once('Page.loadEventFired', LOAD_MS)
  const { errorText } = await tab.send<{ errorText?: string }>('Page.navigate', { url })
  if (errorText) throw new Error(`Chrome couldn’t open the page: ${errorText}`)
  await loaded
  const state = await evaluate<{ failed?: string } | undefined>(
    tab,
    `self.__threed ? __threed.ready : { failed: 'the page has no viewport' }`,
  )
  if (state?.failed) throw new Error(`The model didn’t load: ${state.failed}`)
}

/** What an expression comes to in the page, once it is there. */
export async function evaluate<Value>(tab: ChromeTab, expression: string): Promise<Value> {
  const { result, exceptionDetails } = await tab.send<Evaluated<Value>>('Runtime.evaluate', {
    expression,
    returnByValue: true,
    awaitPromise: true,
  })
  if (exceptionDetails) {
    const { exception, text } = exceptionDetails
    throw new Error(exception?.description?.split('\n')[0] || text || 'the page failed')
  }
  return result.value
}

/** Those of a data address. */
export function bytesInAddress(address: string): Buffer {
  return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')
}
