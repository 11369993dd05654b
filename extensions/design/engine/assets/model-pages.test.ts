import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { after, describe, type TestContext, test } from 'node:test'
import { build } from 'esbuild'
import sharp from 'sharp'
import { hasChrome } from '#packages/engine'
import { pageTaker } from '../pictures/take-page.ts'
import { testFolder, writeIn } from '../test-folder.ts'
import { linkModel } from './live-models.ts'
import { modelComponent } from './model-component.ts'
import { MODEL_CSS, partScripts, stillModels, withPart } from './model-pages.ts'
import { testModel } from './test-model.ts'

const size = { w: 300, h: 200, exact: true }
const ELEMENT = '<model-3d src="./assets/sign.glb" style="height:200px"></model-3d>'

/** Says that a model is drawn once something red stands in the middle of its canvas. */
const WATCH = `<script>
const { getContext } = HTMLCanvasElement.prototype
HTMLCanvasElement.prototype.getContext = function (kind, options) {
  return getContext.call(this, kind, { ...options, preserveDrawingBuffer: true })
}
window.__model3d = { ready: new Promise((drawn) => {
  const seen = new OffscreenCanvas(1, 1).getContext('2d')
  requestAnimationFrame(function look() {
    const canvas = document.querySelector('canvas')
    if (canvas) seen.drawImage(canvas, canvas.width / 2, canvas.height / 2, 1, 1, 0, 0, 1, 1)
    if (seen.getImageData(0, 0, 1, 1).data[0] > 200) drawn()
    else requestAnimationFrame(look)
  })
}) }</script>`

/** A design with a red sign from the 3D app. */
async function signIn(t: TestContext) {
  const red = sharp({ create: { width: 8, height: 8, channels: 3, background: '#f00' } })
  const threed = testFolder(t)
  writeIn(threed, 'model.glb', testModel(await red.png().toBuffer()))
  const dir = testFolder(t)
  linkModel(dir, { glb: join(threed, 'model.glb'), name: 'Sign', thing: 'threed:1' })
  return dir
}

const pageOf = (body: string) =>
  `<!doctype html><head><style>body{margin:0}${MODEL_CSS}</style></head><body>${body}</body>`

describe('a 3D model in Chrome', {
  skip: hasChrome() ? false : 'no Chrome here: npm test brings one',
}, () => {
  const taker = pageTaker()
  after(() => taker.close())

  async function middleOf(dir: string, html: string) {
    writeIn(dir, 'page.html', html)
    const { png } = await taker.shoot({ path: join(dir, 'page.html'), scripts: true }, size)
    const { data } = await sharp(png)
      .extract({ left: 150, top: 100, width: 1, height: 1 })
      .raw()
      .toBuffer({ resolveWithObject: true })
    const [red = 0, green = 0] = data
    return red > 200 && green < 100 ? 'red' : [...data]
  }

  test('it is drawn for a picture', async (t) => {
    const dir = await signIn(t)
    const page = pageOf(stillModels(ELEMENT, dir))
    assert.equal(await middleOf(dir, await withPart(page, dir, false)), 'red')
  })

  test('it is drawn before a page is printed', async (t) => {
    const dir = await signIn(t)
    const page = await withPart(pageOf(ELEMENT), dir, true)
    const mark = `<script>onload = () => {
      document.body.style.background = document.querySelector('model-3d img') ? 'red' : 'blue'
      document.querySelector('model-3d').remove()
    }</script>`
    assert.equal(await middleOf(dir, page.replace('<body>', `<body>${mark}`)), 'red')
  })

  test('it lives in a live page', async (t) => {
    const dir = await signIn(t)
    const scripts = await partScripts(dir, { still: false, nonce: 'once' })
    const policy = `<meta http-equiv="content-security-policy" content="script-src 'nonce-once'">`
    const watch = WATCH.replace('<script', '<script nonce="once"')
    assert.equal(await middleOf(dir, pageOf(policy + watch + scripts + ELEMENT)), 'red')
  })

  test('it looks the same in the component that a build gets', async (t) => {
    const dir = await signIn(t)
    const app = `import { createRoot } from 'react-dom/client'
      import { Model3D } from './Model3D.tsx'
      createRoot(document.getElementById('root')).render(<Model3D src={SIGN} />)`
    const { outputFiles } = await build({
      stdin: { contents: app, loader: 'tsx', resolveDir: import.meta.dirname },
      plugins: [
        {
          name: 'handed',
          setup({ onLoad, onResolve }) {
            onResolve({ filter: /Model3D/ }, () => ({ path: 'Model3D.tsx', namespace: 'handed' }))
            onLoad({ filter: /./, namespace: 'handed' }, () => ({
              contents: modelComponent(),
              loader: 'tsx',
              resolveDir: import.meta.dirname,
            }))
          },
        },
      ],
      bundle: true,
      write: false,
      jsx: 'automatic',
      format: 'iife',
      tsconfigRaw: {},
      define: { 'process.env.NODE_ENV': '"production"' },
    })
    const glb = readFileSync(join(dir, 'assets/sign.glb'), 'base64')
    const sign = JSON.stringify(`data:model/gltf-binary;base64,${glb}`)
    const script = `<script>const SIGN = ${sign};${outputFiles?.[0]?.text}</script>`
    assert.equal(await middleOf(dir, pageOf(`${WATCH}<div id="root"></div>${script}`)), 'red')
  })
})

test('a page of unfinished tags is read once, not once for each', () => {
  const page = `${'<model-3d '.repeat(200_000)}"`
  assert.equal(stillModels(page, ''), page)
})
