import { mkdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { openBrowser } from '../tests/window/browser.ts'
import { playedHome } from '../tests/window/played-home.ts'
import { TOKEN } from '../tests/window/window-engine.ts'

/*
 * Takes places of the window on a home that is played, dark and light, at each size:
 *
 *     npx node scripts/pictures.ts '#/chat/1' '#/settings' --size 480x800
 *
 * It names the folder of the pictures.
 */

const SIZES = ['1440x900', '1180x740']
const LOOKS = ['dark', 'light'] as const

/** Resolves once the page has stopped changing, or when it never does. */
async function atRest() {
  const late = performance.now() + 5_000
  let last = performance.now()
  const watch = new MutationObserver(() => {
    last = performance.now()
  })
  watch.observe(document, { subtree: true, childList: true, attributes: true, characterData: true })
  while (performance.now() < Math.min(last + 400, late)) {
    await new Promise((next) => setTimeout(next, 50))
  }
  await document.fonts.ready
  watch.disconnect()
}

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    /** A further size. */
    size: { type: 'string', multiple: true, default: [] },
    /** A folder of one’s own. */
    into: { type: 'string', default: join(tmpdir(), 'tessary-pictures', String(process.pid)) },
  },
})
const places = positionals.length > 0 ? positionals : ['#/']
mkdirSync(values.into, { recursive: true })

const [home, browser] = await Promise.all([playedHome(), openBrowser()])
try {
  for (const place of places) {
    for (const look of LOOKS) {
      for (const size of [...SIZES, ...values.size]) {
        const [width = 0, height = 0] = size.split('x').map(Number)
        const page = await browser.newPage({ viewport: { width, height }, colorScheme: look })
        page.on('pageerror', (error) => console.error(`${place}: ${error.stack}`))
        await page.goto(`${home.engine.page}?token=${TOKEN}${place}`)
        await page.evaluate(atRest)
        const name = `${place.replaceAll(/\W+/g, '-').replaceAll(/^-|-$/g, '') || 'home'}`
        const file = join(values.into, `${name}-${size}-${look}.png`)
        await page.screenshot({ path: file })
        console.log(file)
        await page.close()
      }
    }
  }
} finally {
  await Promise.all([home.close(), browser.close()])
}
