import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { hasChrome, pipeChrome } from '#packages/engine'
import { writeTargets } from '../folder/targets.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { writeIcons } from './icons-file.ts'
import { scaffold } from './scaffold.ts'
import { syncDesign } from './sync-design.ts'

const ROOT = join(import.meta.dirname, '../../../..')

const screen = (name: string, exported = '') => `import { Icon } from '../icons'
${exported}
export default ({ state = 'no state' }) => <p>${name}, {state}<Icon name="lucide/arrow-left" /></p>`

/** The design’s own page, built for phones. */
async function builtPage(dir: string) {
  await build({
    entryPoints: [join(dir, 'src/main.tsx')],
    outfile: join(dir, 'dist/main.js'),
    bundle: true,
    jsx: 'automatic',
    define: { 'import.meta.env.MODE': '"mobile"' },
    nodePaths: [join(ROOT, 'node_modules')],
  })
  const head = '<link rel="stylesheet" href="main.css">'
  writeIn(dir, 'dist/index.html', `${head}<div id="root"></div><script src="main.js"></script>`)
  return pathToFileURL(join(dir, 'dist/index.html')).href
}

test('a design runs as an app of its own', {
  skip: hasChrome() ? false : 'no Chrome here: npm test brings one',
  timeout: 60_000,
}, async (t) => {
  const dir = testFolder(t, {
    // As keys of a record, numbers would come first.
    'src/screens/404.tsx': screen('Lost'),
    'design.json': '{ "screens": [{ "id": "über-uns" }] }',
    'src/screens/ÜberUns.tsx': screen('Über uns'),
    'src/screens/Souk.tsx': screen('Souk', `export const direction = 'rtl'`),
  })
  scaffold(dir, 'Shop')
  writeTargets(dir, ['desktop', 'mobile'])
  syncDesign(dir)
  writeIcons(dir)
  const page = await builtPage(dir)

  const chrome = pipeChrome({ kind: 'main-file-test' })
  t.after(() => chrome.close())
  const texts = await chrome.page(async (tab) => {
    await tab.send('Page.enable')
    const loaded = tab.once('Page.loadEventFired', 20_000)
    await tab.send('Page.navigate', { url: page })
    await loaded
    const expression = `(async () => {
      const seen = []
      let text = ''
      for (const hash of ['', '#/404~empty', '#/über-uns', '#souk', '#/constructor']) {
        location.hash = hash
        const before = text
        while (text === before) {
          await new Promise((done) => setTimeout(done, 5))
          text = document.body.innerText.trim()
        }
        const { dir, lang, dataset } = document.documentElement
        const mirrored = getComputedStyle(document.querySelector('svg')).transform !== 'none'
        seen.push([text, dir, lang, dataset.target, mirrored].join(' '))
      }
      return seen
    })()`
    const { result } = await tab.send<{ result: { value: string[] } }>('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })
    return result.value
  })
  assert.deepEqual(texts, [
    'Über uns, no state ltr en mobile false',
    'Lost, empty ltr en mobile false',
    'Über uns, no state ltr en mobile false',
    'Souk, no state rtl ar mobile true',
    'Über uns, no state ltr en mobile false',
  ])
})
