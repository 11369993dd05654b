import assert from 'node:assert/strict'
import childProcess from 'node:child_process'
import { once } from 'node:events'
import { symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { type Plugin, stop } from 'esbuild'
import { bundled } from '#packages/engine'
import { testFolder, writeIn } from '../test-folder.ts'
import { bundleOf } from './bundles.ts'
import { testRenderer } from './test-renderer.ts'

const HOME = 'export default () => <p>Home</p>'

const refused = (path: string) =>
  `A design may import only react, its components, its icons and its own CSS, not “${path}”.`

for (const [code, line, why] of [
  [`import 'three'`, refused('three'), 'a package'],
  [`import 'node:fs'`, refused('node:fs'), 'what is built in'],
  [`import '//x.test/a.js'`, 'Nothing may load from the internet: //x.test/a.js', 'an address'],
  [`import '../../../secret.json'`, refused('../../../secret.json'), 'a file outside'],
  [`import '../../../none'`, refused('../../../none'), 'nobody learns what lies outside'],
  [`import '/etc/passwd.json'`, refused('/etc/passwd.json'), 'a whole path'],
  [`import './link.json'`, refused('../secret.json'), 'a link that leads out'],
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the design’s own code
  ['import(`../../../${name}.json`)', refused('../secret.json'), 'a pattern that leads out'],
  [`import './out.css'`, refused('../../../secret.png'), 'a picture outside, in a style'],
  [`import './far.css'`, 'Nothing may load from the internet: http://x.test/a.css', 'its styles'],
] as const) {
  test(`a design doesn’t build with ${code}: ${why}`, async (t) => {
    const root = testFolder(t, { 'secret.json': '{ "key": "a secret" }', 'secret.png': 'secret' })
    const dir = join(root, 'shop')
    writeIn(dir, 'src/screens/Home.tsx', `${code}\n${HOME}`)
    writeIn(dir, 'src/screens/out.css', 'p { background: url(../../../secret.png) }')
    writeIn(dir, 'src/screens/far.css', '@import url(http://x.test/a.css);')
    symlinkSync(join(root, 'secret.json'), join(dir, 'src/screens/link.json'))

    const { error, problems, js } = await testRenderer(t)(() => bundleOf(dir, 'desktop'))
    assert.deepEqual({ text: problems?.[0]?.text, js }, { text: line, js: '' })
    assert.match(error ?? '', /^src\/screens\/\w+\.(tsx|css):1: /)
  })
}

test('styles may name what a page finds itself, and bring their own pictures', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': `import './Home.css'\n${HOME}`,
    'src/screens/Home.css':
      'p { fill: url(#shade); mask: url(//x.test/a.png), url(/b.png), url(./c.png), url(data:,d) }',
    'src/screens/c.png': 'picture',
  })
  const { css, error } = await testRenderer(t)(() => bundleOf(dir, 'desktop'))
  assert.equal(error, undefined)
  for (const address of ['#shade', '//x.test/a.png', '/b.png', 'data:image/png', 'data:,d']) {
    assert.ok(css.includes(`url(${address}`), address)
  }
})

test('a bundle lasts until what it holds changes', async (t) => {
  const dir = testFolder(t, {
    'src/screens/Home.tsx': `import cup from '../../drawn/cup.png'
      export default () => <img src={cup} />`,
    'src/tokens.css': ':root {}',
    'drawn/cup.png': 'a cup',
  })
  const inRenderer = testRenderer(t)
  const build = () => inRenderer(() => bundleOf(dir, 'desktop'))
  const first = await build()
  writeFileSync(join(dir, 'src/tokens.css'), ':root { --ink: #000 }')
  assert.equal(await build(), first)

  writeFileSync(join(dir, 'drawn/cup.png'), 'a mug')
  assert.match((await build()).js, /a mug/)
})

test('what doesn’t build is built again once it has changed', async (t) => {
  const dir = testFolder(t, { 'src/screens/Home.tsx': 'export default <' })
  const inRenderer = testRenderer(t)
  const build = () => inRenderer(() => bundleOf(dir, 'desktop'))
  assert.equal(await build(), await build())

  // An edit that is taken back while it is built.
  writeIn(dir, 'src/screens/Home.tsx', HOME)
  const building = build()
  writeIn(dir, 'src/screens/Home.tsx', 'export default () => <p>Edit</p>')
  await building
  writeIn(dir, 'src/screens/Home.tsx', HOME)
  assert.match((await build()).js, /"Home"/)
})

test('sources that hang or end the bundler cost no other design its screens', async (t) => {
  const dir = testFolder(t, { 'src/screens/Home.tsx': HOME })
  const inRenderer = testRenderer(t)
  const build = () => inRenderer(() => bundleOf(dir, 'desktop'))
  await stop()
  const spawn = t.mock.method(childProcess, 'spawn')
  await build()
  const bundler = spawn.mock.calls.map(({ result }) => result).find((child) => child?.stdin)
  assert.ok(bundler)
  bundler.kill()
  await once(bundler, 'close')
  writeIn(dir, 'src/components/Card.tsx', 'export const Card = () => <b />')
  assert.deepEqual((await build()).components, ['Card'])

  t.mock.timers.enable({ apis: ['setTimeout'] })
  const started = Promise.withResolvers<void>()
  const hangs: Plugin = {
    name: 'hangs',
    setup: ({ onLoad }) =>
      onLoad({ filter: /.*/ }, () => {
        started.resolve()
        return new Promise(() => {})
      }),
  }
  const hanging = bundled({ entryPoints: [join(dir, 'src/screens/Home.tsx')], plugins: [hangs] })
  await started.promise
  t.mock.timers.tick(29_000)
  const other = bundled({ stdin: { contents: 'tea()' } })
  t.mock.timers.tick(1_000)
  await assert.rejects(hanging, /^Error: Building took more than 30 seconds\.$/)
  assert.match((await other).js, /tea\(\)/)
})

test('a text that doubles with each line ends before the memory does', {
  skip: process.platform !== 'linux' && 'only Linux tells how much memory a process has',
}, async () => {
  const doubled = Array.from({ length: 27 }, (_, n) => `, a${n + 1} = a${n} + a${n}`)
  const contents = `enum E { a0 = 'xxxxxxxx'${doubled.join('')} } tea(E.a27)`
  const greedy = bundled({ stdin: { contents, loader: 'ts' } }, 200_000_000)
  const other = bundled({ stdin: { contents: 'tea()' } })
  await assert.rejects(greedy, /^Error: Building took more than 200 MB of memory\.$/)
  assert.match((await other).js, /tea\(\)/)
})
