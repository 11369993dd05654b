import { gzipSync } from 'node:zlib'
import type { Page, Response } from 'playwright-core'

/* What the measures of the window have in common. */

const TIMES = 9

/** What isn’t there by then won’t be. */
const LATE_MS = 20_000

/** Of a few times, since other programs work too. */
export async function lowest(work: () => Promise<number>, times = TIMES) {
  let ms = Number.POSITIVE_INFINITY
  for (let n = 0; n < times; n++) ms = Math.min(ms, await work())
  return ms
}

export function tell(what: string, ms: number, floor: number, most: number) {
  console.log(
    `${what}: ${ms.toFixed(1)} ms, of at most ${most}; an empty page ${floor.toFixed(1)} ms`,
  )
}

/** Opens a page anew, and answers when its field took words. Its start is to run `watchField`. */
export async function untilWords(page: Page, address: string) {
  await page.goto('about:blank')
  await page.goto(address)
  const ready = await page.waitForFunction(() => Reflect.get(globalThis, 'takesWords'))
  return Number(await ready.jsonValue())
}

/** Runs in each page from its beginning. */
export function watchField() {
  const look = () => {
    if (document.querySelector('textarea:enabled')) {
      setTimeout(() => Reflect.set(globalThis, 'takesWords', performance.now()))
    } else requestAnimationFrame(look)
  }
  look()
}

/** Leads from Chat’s start to a place, until the words that it ends with have been drawn. */
export async function untilDrawn(page: Page, address: string, place: string, words: string) {
  await untilWords(page, `${address}#/chat`)
  return page.evaluate(
    async ([place, last, late]) => {
      const from = performance.now()
      location.hash = place
      while (!document.querySelector('main')?.textContent?.includes(last)) {
        if (performance.now() - from > late) throw new Error(`${place} never shows “${last}”`)
        await new Promise((drawn) => requestAnimationFrame(drawn))
      }
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
      return performance.now() - from
    },
    [place, words, LATE_MS] as const,
  )
}

/** In kB, zipped, of the scripts that a page loads by its address while this is done. */
export async function scriptsOf(page: Page, work: () => Promise<unknown>) {
  const bodies = new Map<string, Promise<Buffer>>()
  const hear = (response: Response) => {
    if (response.request().resourceType() === 'script') bodies.set(response.url(), response.body())
  }
  page.on('response', hear)
  await work()
  page.off('response', hear)
  const sizes = [...bodies].map(async ([url, body]) => [url, gzipSync(await body).length / 1000])
  return new Map((await Promise.all(sizes)) as [string, number][])
}
