import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine } from '#packages/engine'
import { find } from '#packages/os'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { linkModel } from '../extensions/design/engine/assets/live-models.ts'
import { makeDesign } from '../extensions/design/engine/life/layout.ts'
import { sync } from '../extensions/design/engine/life/sync.ts'
import { addVersion } from '../extensions/design/engine/life/versions.ts'
import { canPicture, closeRenderer } from '../extensions/design/engine/pictures/chrome.ts'
import { screenShot } from '../extensions/design/engine/pictures/screens.ts'
import { renderScreen } from '../extensions/design/engine/render/render-screen.ts'
import { dirOf } from '../extensions/design/engine/store/folders.ts'

/*
 * What a design of 60 screens on 3 targets costs to look at, to render and to picture, and what a
 * version costs that holds a linked 3D model of 200 MB. TESSARY_CHROME names the Chrome.
 */

const TARGETS: TargetId[] = ['desktop', 'phone-app', 'tablet-app']
const SCREENS = 60
const PICTURES = 100
const MODEL_BYTES = 200_000_000

process.env.TESSARY_GIT ??= find('git') ?? ''
const home = mkdtempSync(join(tmpdir(), 'tessary-bench-'))
const e = engine({ home, quiet: true, env: {} })
try {
  await inEngine(e, look)
} finally {
  inEngine(e, closeRenderer)
  e.close()
  rmSync(home, { recursive: true, force: true })
}

async function look() {
  const project = makeDesign({ name: 'Bench', targets: TARGETS })
  const dir = dirOf(project)
  const names = Array.from({ length: SCREENS }, (_, n) => `Page${n}`)
  for (const name of names) writeFileSync(join(dir, `src/screens/${name}.tsx`), sourceOf(name))
  const screens = TARGETS.flatMap((target) =>
    names.map((name) => ({ screen: name.toLowerCase(), target })),
  )

  await timed('its first look', () => sync(project))
  await timed('the next', () => sync(project))
  const renderAll = async () => {
    for (const { screen, target } of screens) {
      const { error } = await renderScreen(dir, screen, { target })
      if (error) throw new Error(error)
    }
  }
  await timed(`${screens.length} screens rendered, with their build`, renderAll)
  await timed('the same again', renderAll)
  if (canPicture()) {
    const pictured = screens.slice(0, PICTURES)
    const pictureAll = () =>
      Promise.all(pictured.map(({ screen, target }) => screenShot(project, screen, { target })))
    await timed(`${pictured.length} pictures`, pictureAll)
    await timed('the same again', pictureAll)
  }

  const glb = join(home, 'model.glb')
  writeFileSync(glb, Buffer.alloc(MODEL_BYTES, 'glTF'))
  linkModel(dir, { glb, name: 'Cup', thing: 'threed:cup' })
  const version = (line: string) => addVersion(project, { by: 'you', line, files: ['.'] })
  await timed('a version with a new model of 200 MB', () => version('A cup'))
  writeFileSync(join(dir, 'src/screens/Page0.tsx'), sourceOf('Page0', 'Changed'))
  await timed('the next version', () => version('Page0 changed'))
}

function sourceOf(name: string, title = name) {
  const rows = Array.from({ length: 40 }, (_, n) => `<li key="${n}">Line ${n} of ${title}</li>`)
  return `export const title = '${title}'
export default function ${name}() {
  return <main><h1>${title}</h1><ul>${rows.join('')}</ul></main>
}
`
}

/** Its time, and for how long it let nothing else happen. */
async function timed(what: string, work: () => unknown) {
  let last = performance.now()
  let held = 0
  const beat = setInterval(() => {
    const now = performance.now()
    held = Math.max(held, now - last)
    last = now
  }, 1)
  const start = performance.now()
  await work()
  const end = performance.now()
  clearInterval(beat)
  held = Math.max(held, end - last)
  console.log(`${what}: ${(end - start).toFixed(0)} ms, the loop held for ${held.toFixed(0)} ms`)
}
