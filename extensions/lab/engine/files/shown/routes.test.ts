import assert from 'node:assert/strict'
import { lstatSync, mkdirSync, readFileSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { TessaryError } from '#packages/contracts'
import { labWith, put } from '../../play/settings/test-lab.ts'
import { readShelf } from '../../shelf/shelf-file.ts'
import { picturesOf } from './pictures.ts'

const PNG = Buffer.from('\x89PNG\r\n\x1a\nand so on', 'latin1').toString('base64')
const SVG = '<svg xmlns="http://www.w3.org/2000/svg"/>'

test('a file is shown behind a wall, and opens in the computer’s own program unless it may be one', (t) => {
  const opened: string[] = []
  return labWith(t, { open: (path) => opened.push(path) }, async (root, { door, ask }) => {
    put(root, 'documents/reports/a.html', '<script>1</script>')
    put(root, 'documents/a.pdf')
    put(root, 'other.html')
    const headers = { authorization: 'Bearer a token', range: 'bytes=0-7' }
    const raw = (path: string) => door.request(`/lab/files/raw?path=${path}`, { headers })
    const page = await raw('documents/reports/a.html')
    assert.equal(await page.text(), '<script>')
    assert.match(
      page.headers.get('content-security-policy') ?? '',
      /^default-src 'none';.*sandbox$/,
    )
    assert.equal((await raw('documents/a.pdf')).headers.get('content-security-policy'), null)
    for (const path of ['other.html', '../a', '']) assert.equal((await raw(path)).status, 400)

    put(root, 'documents/reports/a.csv')
    put(root, 'documents/reports/run.command')
    put(root, 'documents/reports/Tea.app/Contents/MacOS/tea')
    symlinkSync('run.command', join(root, 'documents/reports/b.csv'))
    for (const [path, line, there] of [
      ['documents/reports', /^Opened reports on your \w+$/, 'documents/reports'],
      ['documents/reports/a.csv', /^Opened a\.csv /, 'documents/reports/a.csv'],
      ['documents/reports/b.csv', /^Showed b\.csv in its folder /, 'documents/reports'],
      ['documents/reports/Tea.app', /^Showed Tea\.app in its folder /, 'documents/reports'],
    ] as const) {
      const { body } = await ask<{ line: string; path: string }>('POST /lab/files/open', { path })
      assert.match(body.line, line)
      assert.deepEqual([body.path, opened.pop()], [path, join(root, there)])
    }
  })
})

test('a database file opens on its card', (t) =>
  labWith(
    t,
    { play: { sqlite: { cmd: '/usr/bin/sqlite3' } }, detect: () => ({ tools: [], ways: [] }) },
    async (root, { ask, e }) => {
      const inputs: unknown[] = []
      const fn = e.registry.get('lab.change_tool_over')
      assert.ok(fn)
      t.mock.method(fn, 'run', (input: { home?: string }) => {
        inputs.push(input)
        if (input.home) throw new TessaryError('It is locked.')
        return { summary: 'SQLite runs over a.db' }
      })
      for (const path of ['documents/x/a.db', 'drawers/b.sqlite', 'documents/c.ddb', 'documents/d'])
        put(root, path)
      const open = async (path: string) => {
        const { status, body } = await ask<Record<string, unknown>>('POST /lab/files/database', {
          path,
        })
        return [status, body.line, body.open]
      }
      assert.deepEqual(await open('documents/x/a.db'), [
        200,
        'SQLite runs over a.db',
        '#/lab/tool:sqlite',
      ])
      assert.deepEqual(await open('drawers/b.sqlite'), [400, 'It is locked.', undefined])
      assert.deepEqual(await open('documents/c.ddb'), [
        409,
        'DuckDB isn’t on this device.',
        undefined,
      ])
      assert.match(String(await open('documents/d')), /^400,d isn’t a database file: SQLite opens/)
      assert.deepEqual(inputs, [
        { tool: 'sqlite', file: 'x/a.db' },
        { tool: 'sqlite', home: 'drawers/b.sqlite' },
      ])
    },
  ))

test('the canvas has its own grid and look', (t) =>
  labWith(t, {}, async (root, { ask }) => {
    const change = async (settings: object) =>
      (await ask<object>('POST /lab/canvas/settings', settings)).body
    assert.deepEqual(await change({}), { grid: false, look: 'app' })
    assert.deepEqual(await change({ look: 'dark' }), { grid: false, look: 'dark' })
    assert.deepEqual(await change({ grid: true }), { grid: true, look: 'dark' })
    const { status, body } = await ask('POST /lab/canvas/settings', { grid: false, look: 'Dark' })
    assert.deepEqual(
      { status, line: body.line },
      { status: 400, line: 'The look is the app’s, light or dark: "app", "light" or "dark".' },
    )
    assert.deepEqual(readShelf(root).settings, { excalidraw: { grid: true, look: 'dark' } })
  }))

for (const [png, svg, line] of [
  [PNG, `<?xml version="1.0"?>\n${SVG}`, undefined],
  [`data:image/png;base64,${PNG}`, SVG, 'The picture isn’t a PNG.'],
  ['aGVsbG8=', SVG, 'The picture isn’t a PNG.'],
  [PNG, `<!-- mine -->${SVG}`, 'The picture isn’t an SVG.'],
  [PNG, '<svgs>', 'The picture isn’t an SVG.'],
] as const) {
  test(`${png.slice(0, 12)} and ${svg.slice(0, 9)}: ${line ?? 'pictures'}`, () => {
    if (line) assert.throws(() => picturesOf(png, svg), { line, status: 400 })
    else assert.equal(picturesOf(png, svg).svg, svg)
  })
}

test('a drawing’s pictures lie beside it, and follow no link', (t) =>
  labWith(t, {}, async (root, { ask }) => {
    interface Answer {
      line: string
      made: { path: string; what: string }[]
    }
    const keep = async (path: string) => {
      const { body } = await ask<Answer>('POST /lab/canvas/picture', { path, png: PNG, svg: SVG })
      return [body.line, ...(body.made ?? []).map(({ path: at, what }) => `${what} ${at}`)]
    }
    put(root, 'documents/plans/Flow.excalidraw', '{}')
    put(root, 'own.txt', 'mine')
    const picture = join(root, 'documents/plans/Flow.svg')
    symlinkSync(join(root, 'own.txt'), picture)
    assert.deepEqual(await keep('documents/plans/Flow.excalidraw'), [
      'Kept as Flow.png and Flow.svg in Documents › plans',
      'made documents/plans/Flow.png',
      'changed documents/plans/Flow.svg',
    ])
    assert.equal(readFileSync(join(root, 'own.txt'), 'utf8'), 'mine')
    assert.equal(lstatSync(picture).isFile(), true)

    mkdirSync(join(root, 'documents/b.svg'))
    assert.deepEqual(await keep('scratch/excalidraw/a.Excalidraw'), [
      'Kept as a.png and a.svg in Documents',
      'made documents/a.png',
      'made documents/a.svg',
    ])
    assert.deepEqual(await keep('documents/b.excalidraw'), [
      '“b.svg” is a place, not a file, so the picture wasn’t written over it.',
    ])
    assert.deepEqual(await keep('documents/b.txt'), [
      'b.txt isn’t a canvas: Keep as a picture keeps a .excalidraw’s.',
    ])
  }))
