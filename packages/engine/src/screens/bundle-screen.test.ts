import assert from 'node:assert/strict'
import childProcess from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { runInNewContext } from 'node:vm'
import { stop } from 'esbuild'
import { buildLine, bundleScreen } from './bundle-screen.ts'

/** An extension’s folder, with a package and a file beside it. */
function folderOf(t: TestContext, files: Record<string, string>) {
  const root = mkdtempSync(join(tmpdir(), 'screen-'))
  t.after(() => rmSync(root, { recursive: true }))
  const beside = {
    'beside/secret.json': '{ "key": "a secret" }',
    'node_modules/late/index.js': 'export const late = "late"',
  }
  const own = Object.entries(files).map(([path, text]) => [`notes/${path}`, text] as const)
  for (const [path, text] of [...Object.entries(beside), ...own]) {
    mkdirSync(dirname(join(root, path)), { recursive: true })
    writeFileSync(join(root, path), text)
  }
  return join(root, 'notes')
}

test('a screen draws with the window’s own react and kit, and brings its style', async (t) => {
  const css = '.notes::before { content: "</style>\\201C" }\n'
  const dir = folderOf(t, {
    'ui/index.tsx': `import { useState } from 'react'
      import { Btn } from '@tessary/ui'
      import { Home } from '@tessary/parts/chat'
      import { title } from '../lib/title'
      import './notes.css'
      export default () => <Btn kind={process.env.NODE_ENV}>{title}{useState(1)}{Home}</Btn>`,
    'lib/title.ts': `export const title: string = 'Notes'`,
    'ui/notes.css': css,
    'tsconfig.json':
      '{ "compilerOptions": { "jsx": "react", "paths": { "react": ["./lib/title"] } } }',
  })
  // The folder’s path may hold links itself.
  symlinkSync(dir, join(dir, '../linked'))
  const script = await bundleScreen(join(dir, '../linked'), 'notes"')

  const styles: unknown[] = []
  const jsx = (type: unknown, props: object) => ({ type, ...props })
  const page = {
    __tessaryScreen: {
      React: { useState: (value: unknown) => value },
      jsx: { jsx, jsxs: jsx },
      ui: { Btn: 'button' },
      chat: { Home: 'home' },
    },
    document: {
      createElement: () => ({ dataset: {} }),
      head: { append: (style: unknown) => styles.push(style) },
    },
  }
  const body = script.replace(/export \{\s*(\w+) as default\s*\};?/, 'globalThis.screen = $1')
  runInNewContext(body, page)
  const { screen } = page as unknown as { screen(): unknown }
  assert.deepEqual(structuredClone(screen()), {
    type: 'button',
    kind: 'production',
    children: ['Notes', 1, 'home'],
  })
  assert.deepEqual(structuredClone(styles), [
    { dataset: { installed: 'notes"' }, textContent: css },
  ])
})

const refused = (what: string) =>
  `A screen you install imports only react, @tessary/ui and @tessary/parts/chat and its own files, not “${what}”.`

for (const [path, line] of [
  ['late', refused('late')],
  ['@tessary/agent', refused('@tessary/agent')],
  ['../../beside/secret.json', '../../beside/secret.json is outside its folder.'],
  ['../../beside/none', '../../beside/none is outside its folder.'],
  ['./link.json', './link.json is outside its folder.'],
  ['../kept/late.ts', '../kept/late.ts is outside its folder.'],
  ['../node_modules/late.ts', '../node_modules/late.ts is outside its folder.'],
  ['./none', 'Could not resolve "./none"'],
] as const) {
  test(`an installed screen that imports ${path} doesn’t build`, async (t) => {
    const dir = folderOf(t, {
      'ui/index.tsx': `export * as default from './page'`,
      'ui/page.ts': `import * as all from '${path}'; export default all`,
      'kept/late.ts': '',
      'node_modules/late.ts': '',
    })
    symlinkSync(join(dir, '../beside/secret.json'), join(dir, 'ui/link.json'))
    await assert.rejects(bundleScreen(dir, 'notes', { own: ['kept/notes'] }), (error) => {
      assert.equal(buildLine(error), line)
      return true
    })
  })
}

test('a screen doesn’t build with a pattern that leads out of its folder', async (t) => {
  const dir = folderOf(t, {
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the screen’s own code
    'ui/index.tsx': 'export const read = (name) => import(`../../beside/${name}.json`)',
  })
  await assert.rejects(bundleScreen(dir, 'notes'), (error) => {
    assert.equal(buildLine(error), '../beside/secret.json is outside its folder.')
    return true
  })
})

test('a screen that ends the bundler ends no other', async (t) => {
  const dir = folderOf(t, { 'ui/index.tsx': 'export default 1' })
  await stop()
  const spawn = t.mock.method(childProcess, 'spawn')
  await bundleScreen(dir, 'notes')
  const [bundler] = spawn.mock.calls.map(({ result }) => result)
  assert.ok(bundler)
  // As 600,000 brackets do.
  bundler.kill()
  await once(bundler, 'close')
  assert.match(await bundleScreen(dir, 'notes'), /1/)
})

test('a screen too big to hold isn’t handed on', async (t) => {
  const dir = folderOf(t, { 'ui/index.tsx': `import './a.css'`, 'ui/a.css': ' '.repeat(1e7) })
  await assert.rejects(bundleScreen(dir, 'notes'), /more than 10 million letters/)
})

test('the person’s own screen bundles packages installed beside it', async (t) => {
  const dir = folderOf(t, {
    'ui/index.tsx': `import { late } from 'late'; import { key } from '../../beside/secret.json'
      import { Btn } from '@tessary/ui'; export default [late, key, Btn]`,
  })
  const script = await bundleScreen(dir, 'notes', { loose: true })
  for (const part of ['"late"', '"a secret"', '__tessaryScreen.ui'])
    assert.ok(script.includes(part))
})
