import assert from 'node:assert/strict'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { glbFacts } from './glb-facts.ts'
import { LIGHTS, lightsOf } from './lights-of.ts'
import { nameFrom, nameOfPhoto } from './names.ts'
import { trianglesWords, wayWords } from './words.ts'

for (const [words, name] of [
  ['a red chair with curved legs', 'Red chair'],
  ['Make a lamp', 'Lamp'],
  ['Make me a red chair', 'Me a red chair'],
  ['one two three four five six', 'One two three four five'],
  ['the cup. In blue', 'Cup'],
  ['...', 'A model'],
  ['', 'A model'],
]) {
  test(`“${words}” makes “${name}”`, () => assert.equal(nameFrom(words ?? ''), name))
}

test('a photo gives its name when that says something, else the Library’s', async (t) => {
  const { e, add } = await testApp(t)
  const items: Record<string, unknown> = {
    'it-8f3k2a9d': { title: 'Garden  chair' },
    'it-8f3k2a9e': { title: 'IMG_12', madeWith: { prompt: 'a blue vase, tall' } },
  }
  add('studio.item', ({ item }) => ({ summary: '', data: items[String(item)] ?? {} }))
  for (const [path, name] of [
    ['/a/IMG_1234.HEIC', 'Model from a photo'],
    ['/a/red-chair_side.jpg', 'Red chair side'],
    ['/a/it-8f3k2a9d.png', 'Garden chair'],
    ['/a/it-8f3k2a9e.png', 'Blue vase'],
    ['/a/it-8f3k2a9f.png', 'Model from a photo'],
  ] as const) {
    assert.equal(await inEngine(e, () => nameOfPhoto(path)), name)
  }
})

test('lights from outside are clamped', () => {
  for (const [input, changed] of [
    [{ sun: -30 }, { sun: 330 }],
    [{ sun: 1000 }, { sun: 0 }],
    [
      { strength: 1.234, height: 90 },
      { strength: 1.23, height: 85 },
    ],
    [{ preset: 'disco', ground: 'yes', sun: Number.NaN }, {}],
    ['x', {}],
  ] as const) {
    assert.deepEqual(lightsOf(input), { ...LIGHTS, ...changed })
  }
})

test('what a GLB tells', () => {
  const json = {
    accessors: [
      { count: 7, min: [0, 0, 0], max: [1, 2, 3] },
      { count: 12 },
      { count: 3, min: [-1, 0, 0], max: [0, 0, 0.5] },
      { count: 'many' },
      { count: -30 },
    ],
    meshes: [
      {
        primitives: [{ attributes: { POSITION: 0 }, indices: 1 }, { attributes: { POSITION: 2 } }],
      },
      { primitives: [{ attributes: { POSITION: 0 }, mode: 1 }] },
      { primitives: [{ attributes: { POSITION: 3 } }, { attributes: { POSITION: 4 } }] },
    ],
  }
  const glb = glbOf(JSON.stringify(json))
  assert.deepEqual(glbFacts(glb), { triangles: 5, meshes: 3, size: [2, 2, 3] })
  assert.equal(glbFacts(glb.subarray(0, -1)), undefined)
  assert.equal(glbFacts(glbOf('{')), undefined)
  glb.writeUInt32LE(1, 4)
  assert.equal(glbFacts(glb), undefined)
})

test('how it was made, in words', () => {
  const mac = { kind: 'mac', level: 'good' } as const
  assert.equal(wayWords({ ...mac, count: 45 }), 'From 45 photos · on this Mac')
  assert.equal(wayWords({ ...mac, video: 'v.mov' }), 'From a video · on this Mac')
  assert.equal(wayWords({ kind: 'photo', photo: 'a', photos: ['b', 'c'] }), 'From 3 photos')
  assert.equal(trianglesWords(150_000), '150,000 triangles')
  assert.equal(trianglesWords(1), '1 triangle')
})

function glbOf(json: string) {
  const text = Buffer.from(json)
  const head = Buffer.alloc(20)
  for (const [at, value] of [0x46546c67, 2, 20 + text.length, text.length, 0x4e4f534a].entries()) {
    head.writeUInt32LE(value, at * 4)
  }
  return Buffer.concat([head, text])
}
