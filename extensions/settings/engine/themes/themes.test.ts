import assert from 'node:assert/strict'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { settings } from '../bound.ts'
import { copy, duplicate, newTheme, put, remove, resetTheme } from './change.ts'
import { own, themeInUse, themes } from './themes.ts'
import { handed, mine, sharedFrom, sharedOf, useSame, useTheme } from './using.ts'

/** A test inside an engine with Settings in it. */
function inSettings(name: string, work: () => Promise<void>) {
  test(name, async (t: TestContext) => {
    const { e } = await testApp(t, join(import.meta.dirname, '../..'))
    await inEngine(e, work)
  })
}

const ids = () => mine().map(({ id }) => id)
const line = (line: string) => ({ line, status: 400 })

inSettings('a copy is in use at once, a duplicate stands beside its theme', async () => {
  const first = await copy('dracula')
  const second = await copy('dracula')
  const twin = await duplicate(first)
  const own = await duplicate('tessary')
  assert.deepEqual(ids(), [second, first, twin, own, 'tessary'])
  assert.deepEqual(
    mine().map(({ name }) => name),
    [
      'Dracula Theme · yours 2',
      'Dracula Theme · yours',
      'Dracula Theme · yours 3',
      'The Tessary · yours',
      'The Tessary',
    ],
  )
  const view = await themes()
  assert.deepEqual(
    { using: view.using, pick: view.pick, shared: view.shared },
    { using: second, pick: second, shared: 'tessary' },
  )
  useSame()
  assert.equal(themeInUse().id, 'tessary')
  await assert.rejects(copy(''), line('Say which theme to copy: { from }.'))
  await assert.rejects(copy('x'), line('There is no theme x to copy from.'))
  assert.throws(() => useTheme('x'), line('There is no theme x of yours.'))
})

inSettings('editors’ themes give full colours alone', async () => {
  const { catalogue } = await themes()
  const coloursOf = (id: string) => catalogue.find((theme) => theme.id === id)?.colours
  assert.equal(catalogue[0]?.id, 'tessary')
  assert.equal(coloursOf('github-light')?.ground, '#ffffff')
  assert.deepEqual(coloursOf('nord'), {
    ground: '#2e3440',
    ink: '#d8dee9',
    on: '#a3be8c',
    waiting: '#ebcb8b',
    failed: '#bf616a',
    code: {
      keyword: '#81A1C1',
      string: '#A3BE8C',
      number: '#B48EAD',
      function: '#88C0D0',
      type: '#8FBCBB',
      comment: '#616E88',
    },
  })
  assert.equal(coloursOf('andromeeda')?.code.keyword, '#C74DED', 'the first is read as slowly')
  // Its ink lets the ground shine through.
  assert.deepEqual(
    { ground: coloursOf('ayu-dark')?.ground, ink: coloursOf('ayu-dark')?.ink },
    { ground: '#10141c', ink: undefined },
  )
})

inSettings('a change sets what it names, and null puts the source’s own back', async () => {
  const id = await copy('nord')
  await put(id, {
    name: '  My\n Nord ',
    text: { font: 'Inter', size: 14 },
    colours: { ground: '#FFFFFF', code: { string: '#000000' } },
  })
  const { name, look, text, colours, changed } = own(id)
  assert.deepEqual(
    { name, look, text, ground: colours.ground, string: colours.code.string, changed },
    {
      name: 'My Nord',
      look: 'light',
      text: { font: { family: 'Inter', from: 'fetched' }, size: 14 },
      ground: '#FFFFFF',
      string: '#000000',
      changed: ['text-font', 'text-size', 'ground', 'code-string'],
    },
  )
  const inter = (await themes()).fonts.open.find(({ id }) => id === 'inter')
  assert.notEqual(inter?.state, 'missing')

  await put(id, { text: { size: null }, colours: { ground: null } })
  assert.deepEqual(own(id).changed, ['text-font', 'code-string'])
  assert.equal(own(id).look, 'dark')
  await resetTheme(id)
  assert.deepEqual(own(id).changed, [])

  const plain = await newTheme()
  await put(plain, { colours: { ground: '#000000' } })
  await put(plain, { colours: { ground: null } })
  assert.deepEqual(
    { ground: own(plain).colours.ground, look: own(plain).look },
    { ground: undefined, look: 'mac' },
  )
})

inSettings('a change with one thing that a theme can’t take changes nothing', async () => {
  const id = await copy('nord')
  for (const [body, refusal] of [
    [{ name: '' }, 'A theme’s name is a few words, at most 60 letters.'],
    [{ name: 'x'.repeat(61) }, 'A theme’s name is a few words, at most 60 letters.'],
    [{ text: { font: 'a"b' } }, 'That is not a text font a theme can take.'],
    [{ code: { font: 5 } }, 'That is not a code font a theme can take.'],
    [{ text: { size: 15 } }, 'That is not a text size (12, 13 or 14) a theme can take.'],
    [{ colours: { code: { type: 'red' } } }, 'That is not a colour (#rrggbb) a theme can take.'],
  ] as const) {
    const changes = { ...body, colours: { ink: '#000000', ...('colours' in body && body.colours) } }
    await assert.rejects(put(id, changes), line(refusal))
  }
  assert.deepEqual(own(id).changed, [])
  await assert.rejects(put('tessary', {}), line('The Tessary’s own is always as it is.'))
})

inSettings('two changes at once both land', async () => {
  const id = await copy('nord')
  await Promise.all([
    put(id, { colours: { ink: '#000001' } }),
    put(id, { colours: { on: '#000002' } }),
    duplicate(id),
  ])
  assert.deepEqual(own(id).changed, ['ink', 'on'])
  assert.equal(ids().length, 3)
})

inSettings('what takes the place of a removed theme', async () => {
  const [a, b, c] = [await copy('nord'), await copy('dracula'), await copy('monokai')]
  const inUse = 'It is the theme in use: pick which of yours to use instead first.'
  assert.throws(() => remove(c), line(inUse))
  assert.throws(() => remove(c, c), line(`There is no theme ${c} of yours to use instead.`))
  sharedFrom(c, 5)
  remove(c, b)
  assert.deepEqual([themeInUse().id, sharedOf().id], [b, b])

  sharedFrom(a, undefined)
  remove(a)
  assert.deepEqual([themeInUse().id, sharedOf().id], [b, b])
  useSame()
  remove(b, 'tessary')
  assert.deepEqual([ids(), themeInUse().id], [['tessary'], 'tessary'])
})

inSettings('a phone’s pick counts from when it was made', async () => {
  const a = await copy('nord')
  const now = settings().e.store.now()
  settings().kept.set('theme', a)
  assert.deepEqual(sharedOf(), { id: a, at: 0 })

  assert.equal(sharedFrom('tessary', now - 10), true)
  assert.equal(sharedFrom(a, now - 11), false)
  assert.equal(sharedFrom(a, now - 10), true)
  assert.deepEqual(sharedOf(), { id: a, at: now - 10 })
  assert.equal(sharedFrom('tessary', now + 1e9), true)
  assert(sharedOf().at < now + 1e9)
  assert.throws(() => sharedFrom(5, now), line('There is no theme like that of yours.'))
})

inSettings('a phone hands over its copies, as much of them as a theme can take', async () => {
  const id = await copy('nord')
  assert.deepEqual(handed('Phone', 'none', id), [])
  const odd = {
    id: 'x',
    name: '!!',
    from: 'tessary',
    text: { font: 'a;b', size: 40 },
    colours: { ground: '#101010', ink: 'url(x)', extra: '#000000', code: { type: '#FFFFFF' } },
    changed: ['ground', 5],
  }
  const nord = { id: 'y', name: 'Nord · yours', from: { shiki: 'nord' }, look: 'light' }
  const skipped = [null, { ...odd, id: 'tessary' }, { ...odd, from: 'elsewhere' }]
  const ids = handed(' My \n phone ', [...skipped, odd, nord], 'y')
  assert.deepEqual(ids, ['theme', 'nord-yours-2'])
  assert.deepEqual(own('theme'), {
    id: 'theme',
    name: '!!',
    from: 'tessary',
    look: 'dark',
    text: { font: 'sf', size: 13 },
    code: { font: 'sfmono' },
    colours: { ground: '#101010', code: { type: '#FFFFFF' } },
    changed: ['ground'],
  })
  const { came, shared, mine } = await themes()
  assert.deepEqual({ came, shared }, { came: { from: 'My phone', ids }, shared: ids[1] })
  assert.deepEqual(
    mine.map(({ id }) => id),
    [...ids, id, 'tessary'],
  )
  remove('theme')
  assert.deepEqual((await themes()).came?.ids, ['nord-yours-2'])
})
