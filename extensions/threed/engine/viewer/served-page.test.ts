import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { after, before, describe, test } from 'node:test'
import { type Browser, chromium, type Frame } from 'playwright-core'
import sharp from 'sharp'
import { CHROME, hasChrome } from '#packages/engine'
import type { FromModelPage, ToModelPage } from '#packages/parts/src/threed/messages.ts'
import type { ModelViewName } from '#packages/parts/src/threed/viewer.ts'
import { readGlb } from '../glb/read-glb.ts'
import { writeGlb } from '../glb/write-glb.ts'
import { vase } from '../makers/played/vase.ts'
import { type ServedPageOptions, servedPage } from './served-page.ts'

const SIZE = 300
const [LEFT, RIGHT] = [0.37, 0.63]
const OPTIONS = { title: 'Vase', dark: false, origin: 'http://127.0.0.1:1', glb: '/model.glb' }

test('no name or address ends an element of the page', async () => {
  const title = 'A "<b>" & </title>'
  const { html, csp } = await servedPage({ ...OPTIONS, title, glb: '</ScRipt><script>bad()' })
  assert.ok(html.includes('<title>A &quot;&lt;b&gt;&quot; &amp; &lt;/title&gt;</title>'))
  const nonce = /'nonce-([\w+/]{16})' 'wasm-unsafe-eval';/.exec(csp)?.[1]
  const scripts = html.match(/<\/?script[^>]*>/gi)
  const script = [`<script nonce="${nonce}">`, '</script>']
  assert.deepEqual(scripts, [...script, ...script])
})

describe('a served page in a frame of another page', {
  skip: hasChrome() ? false : 'no Chrome here: npm test brings one',
}, () => {
  const closing: (() => unknown)[] = []
  let browser: Browser
  before(async () => {
    browser = await chromium.launch({ executablePath: CHROME, args: ['--no-sandbox'] })
    closing.push(() => browser.close())
  })
  after(() => Promise.all(closing.map((close) => close())))

  async function serve(listener: RequestListener) {
    const server = createServer(listener).listen(0, '127.0.0.1')
    await new Promise((resolve) => server.once('listening', resolve))
    closing.push(() => server.close())
    return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  }

  /** A screen that shows a model, with what the two tell each other. */
  async function shown(glb: Uint8Array, options: Partial<ServedPageOptions> = {}) {
    const view = { html: '', csp: '' }
    const door = await serve(({ url }, response) => {
      response.setHeader('access-control-allow-origin', '*')
      if (url === '/model.glb') return response.end(glb)
      response.setHeader('content-type', 'text/html').setHeader('content-security-policy', view.csp)
      return response.end(view.html)
    })
    const address = { origin: door, glb: `${door}/model.glb` }
    Object.assign(view, await servedPage({ ...OPTIONS, ...address, ...options }))
    const screen = await serve((_, response) => {
      const style = `border:0;width:${SIZE}px;height:${SIZE}px`
      response.setHeader('content-type', 'text/html')
      response.end(`<script>heard = []; onmessage = ({ data }) => heard.push(data)</script>
        <body style="margin:0"><iframe src="${door}" style="${style}"></iframe>`)
    })
    const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } })
    await page.goto(screen)

    async function hear<Kind extends FromModelPage['threed']>(...kinds: Kind[]) {
      const heard = await page.waitForFunction((kinds: string[]) => {
        const { heard } = window as unknown as { heard: FromModelPage[] }
        return heard.find(({ threed }) => kinds.includes(threed))
      }, kinds)
      return (await heard.jsonValue()) as Extract<FromModelPage, { threed: Kind }>
    }
    const tell = (message: ToModelPage) =>
      page.evaluate((message) => window.frames[0]?.postMessage(message, '*'), message)
    const frame = page.frames()[1] as Frame
    return { page, frame, hear, tell }
  }

  async function stillOf(frame: Frame, view: ModelViewName) {
    const still = await frame.evaluate(
      (view) => window.__threed?.still({ view, clear: true }),
      view,
    )
    return Buffer.from(still?.split(',')[1] ?? '', 'base64')
  }

  for (const file of ['box-draco.glb', 'box-meshopt.glb']) {
    test(`${file}: fills four fifths from each side`, async () => {
      const lights = { preset: 'studio', sun: 37, height: 45, strength: 1 } as const
      const { frame, hear } = await shown(
        readFileSync(join(import.meta.dirname, 'fixtures', file)),
        {
          lights: { ...lights, ground: false, shadow: false },
        },
      )
      assert.deepEqual(await hear('ready', 'failed'), { threed: 'ready' })
      // It is 4 wide, 2 high and 1 deep, and stands far from the middle.
      for (const [view, shape] of [
        ['front', 2],
        ['side', 0.5],
        ['top', 4],
        ['three-quarter', undefined],
      ] as const) {
        const { info } = await sharp(await stillOf(frame, view))
          .trim({ background: '#0000' })
          .toBuffer({ resolveWithObject: true })
        const { width, height } = info
        const share = Math.max(width, height) / SIZE
        assert.ok(Math.abs(share - 0.8) < 0.02, `${view} fills ${share}`)
        if (shape)
          assert.ok(Math.abs(width / height / shape - 1) < 0.1, `${view}: ${width} × ${height}`)
      }
    })
  }

  test('shows changes and lays a picture, and then rests', async () => {
    const { page, frame, hear, tell } = await shown(vaseAndItsMirror())
    await hear('ready')
    const colourAt = async (x: number) => {
      const picture = sharp(await page.screenshot()).extract({
        left: x * SIZE,
        top: 150,
        width: 1,
        height: 1,
      })
      return [...(await picture.removeAlpha().raw().toBuffer())]
    }
    await tell({ threed: 'parts', parts: [{ index: 1, color: '#ff0000', glow: 1 }] })
    await until(
      () => colourAt(LEFT),
      ([red = 0, , blue = 255]) => red > 200 && blue < 160,
    )

    const blue = sharp({ create: { width: 4, height: 2, channels: 3, background: '#00f' } })
    const picture = `data:image/png;base64,${(await blue.png().toBuffer()).toString('base64')}`
    await tell({ threed: 'lay', key: 'a', picture, at: [LEFT, 0.5], size: 0.2 })
    const { shape } = await hear('laid')
    const [positions = [], normals = [], uvs = []] = [
      shape?.positions,
      shape?.normals,
      shape?.uvs,
    ].map((text = '') => [...new Float32Array(new Uint8Array(Buffer.from(text, 'base64')).buffer)])
    assert.equal(shape?.on, 'Glaze')
    assert.equal(positions.length % 9, 0)
    assert.deepEqual([normals.length, uvs.length], [positions.length, (positions.length / 3) * 2])
    // Higher on the vase is nearer to the top of the picture.
    const heights = positions.filter((_, at) => at % 3 === 1)
    const [top, foot] = [Math.max(...heights), Math.min(...heights)].map((y) => heights.indexOf(y))
    assert.ok((uvs[2 * (top ?? 0) + 1] ?? 1) < 0.1 && (uvs[2 * (foot ?? 0) + 1] ?? 0) > 0.9)
    await tell({ threed: 'lay', key: 'b', picture, at: [RIGHT, 0.5], size: 0.2 })
    for (const x of [LEFT, RIGHT]) {
      await until(
        () => colourAt(x),
        ([red = 255, , blue = 0]) => blue > 180 && red < 150,
      )
    }

    const calls = await frame.evaluate(async () => {
      let calls = 0
      const { drawElements } = WebGL2RenderingContext.prototype
      WebGL2RenderingContext.prototype.drawElements = function (...how) {
        calls++
        drawElements.apply(this, how)
      }
      await new Promise((resolve) => setTimeout(resolve, 500))
      return calls
    })
    assert.equal(calls, 0)
  })
})

/** Side by side; their middles are at `LEFT` and `RIGHT` of the frame. */
function vaseAndItsMirror(): Uint8Array {
  const { json, bin } = readGlb(vase())
  const nodes = [-1, 1].map((side) => ({
    mesh: 0,
    translation: [side * 0.4, 0, 0],
    scale: [-side, 1, 1],
  }))
  return writeGlb({ json: { ...json, nodes, scenes: [{ nodes: [0, 1] }] }, bin })
}

async function until(read: () => Promise<number[]>, holds: (color: number[]) => boolean) {
  for (let tries = 0; ; tries++) {
    const color = await read()
    if (holds(color)) return
    assert.ok(tries < 100, `still ${color}`)
  }
}
