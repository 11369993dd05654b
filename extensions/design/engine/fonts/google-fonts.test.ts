import assert from 'node:assert/strict'
import { existsSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { readDesign } from '../folder/design-file.ts'
import { testFolder } from '../test-folder.ts'
import { addGoogle, fetchGoogle, searchGoogle } from './google-fonts.ts'
import { fontsPair } from './write-fonts.ts'

const WGHT = { tag: 'wght', min: 100, max: 900 }
const LIST = [
  {
    family: 'Rubik',
    category: 'Sans Serif',
    fonts: { 400: {} },
    axes: [WGHT],
    subsets: ['latin', 'arabic'],
    popularity: 9,
  },
  {
    family: 'Amiri',
    category: 'Serif',
    fonts: { 400: {}, '400i': {} },
    subsets: ['arabic'],
    popularity: 30,
  },
  {
    family: 'Lato Rubik',
    category: 'Sans Serif',
    fonts: { 100: {}, 300: {}, 400: {}, 700: {}, 900: {} },
    popularity: 2,
  },
  { family: 'Odd', category: 'Handwriting' },
]

const face = (subset: string, file: string, weight = '100 900') => `/* ${subset} */
@font-face {
  font-family: 'Rubik';
  font-style: normal;
  font-weight: ${weight};
  src: url(${file.startsWith('http') ? file : `https://fonts.gstatic.com/${file}`}) format('woff2');
  unicode-range: U+0000-00FF;
}
`

/** Google Fonts as it answers here: by the start of an address. */
async function googleFonts(t: TestContext, answers: Record<string, () => Response>) {
  const asked: string[] = []
  const home = testFolder(t)
  const { e } = await testApp(t, undefined, {
    home,
    async fetch(url) {
      asked.push(String(url))
      const answer = Object.entries(answers).find(([start]) => String(url).startsWith(start))?.[1]
      if (!answer) throw new Error('no connection')
      return answer()
    },
  })
  const cache = join(home, 'design')
  return { asked, cache, here: <T>(work: () => T) => inEngine(e, work) }
}

const METADATA = 'https://fonts.google.com/metadata/fonts'
const CSS = 'https://fonts.googleapis.com/css2'
const FILES = 'https://fonts.gstatic.com/'
const list = () => new Response(`)]}'\n${JSON.stringify({ familyMetadataList: LIST })}`)

test('searching Google Fonts asks for its list once a week', async (t) => {
  const { asked, cache, here } = await googleFonts(t, { [METADATA]: list })
  const familiesFor = async (words: string, limit?: number) => {
    return (await here(() => searchGoogle(cache, words, limit))).map(({ family }) => family)
  }
  assert.deepEqual(await familiesFor(' rubik'), ['Rubik', 'Lato Rubik'])
  assert.deepEqual(await familiesFor('Arabic'), ['Rubik', 'Amiri'])
  assert.deepEqual(await familiesFor('', 3), ['Lato Rubik', 'Odd', 'Rubik'])
  assert.deepEqual(asked, [METADATA])
  const [rubik] = await here(() => searchGoogle(cache, 'rubik'))
  assert.deepEqual(rubik, {
    family: 'Rubik',
    category: 'sans serif',
    styles: 1,
    variable: true,
    arabic: true,
  })

  const eightDaysAgo = Date.now() / 1000 - 8 * 86_400
  utimesSync(join(cache, 'google-fonts.json'), eightDaysAgo, eightDaysAgo)
  await familiesFor('')
  assert.equal(asked.length, 2)
})

test('a page that isn’t the list isn’t kept as one', async (t) => {
  const { cache, here } = await googleFonts(t, {
    [METADATA]: () => new Response('<p>Log in to this network'),
  })
  const refused = { status: 502, message: 'Google Fonts didn’t answer.' }
  await assert.rejects(
    here(() => searchGoogle(cache, '')),
    refused,
  )
  assert.ok(!existsSync(join(cache, 'google-fonts.json')))
})

test('bringing a family in', async (t) => {
  const sheet = [
    face('cyrillic', 'a'),
    face('latin', 'b'),
    face('latin-ext', 'b'),
    face('arabic', 'c'),
    face('latin', 'https://x.test/d'),
    face('latin', 'e', '../../x'),
  ].join('')
  const { asked, cache, here } = await googleFonts(t, {
    [METADATA]: list,
    [CSS]: () => new Response(sheet),
    [FILES]: () => new Response('a font'),
  })
  const dir = testFolder(t, { 'design.json': '{ "fonts": [{ "family": "rubik", "faces": [] }] }' })
  const [latin, arabic] = ['rubik-100-900-latin.woff2', 'rubik-100-900-arabic.woff2']

  const rubik = await here(() => fetchGoogle(cache, ' RUBIK '))
  assert.equal(rubik.family, 'Rubik')
  const added = addGoogle(dir, fontsPair(dir), rubik)
  assert.deepEqual(added, [`fonts/${latin}`, `fonts/${arabic}`])
  const rest = { weight: '100 900', style: 'normal', range: 'U+0000-00FF' }
  const faces = [latin, latin, arabic].map((file) => ({ file, ...rest }))
  assert.deepEqual(readDesign(dir).fonts, [
    { family: 'Rubik', from: 'google', role: 'sans', faces },
  ])
  assert.ok(asked.includes(`${CSS}?family=Rubik:wght@100..900&display=swap`))

  await here(() => fetchGoogle(cache, 'Lato Rubik'))
  assert.ok(asked.includes(`${CSS}?family=Lato+Rubik:wght@300;400;700&display=swap`))
})

for (const [what, name, answers, refused] of [
  [
    'an unknown family',
    'Nope',
    {},
    { status: 404, message: 'Google Fonts has no font called Nope.' },
  ],
  ['no styles', 'Odd', {}, { status: 502, detail: 'Error: no connection' }],
  [
    'styles refused',
    'Odd',
    { [CSS]: () => new Response('', { status: 400 }) },
    { message: 'Google Fonts didn’t give Odd.', detail: 'HTTP 400' },
  ],
  ['other scripts only', 'Odd', { [CSS]: () => new Response(face('greek', 'a')) }, { status: 409 }],
  [
    'a file refused',
    'Odd',
    {
      [CSS]: () => new Response(face('latin', 'a')),
      [FILES]: () => new Response('', { status: 500 }),
    },
    { status: 502, message: 'A file of Odd didn’t come.' },
  ],
] as const) {
  test(`a family that doesn’t come: ${what}`, async (t) => {
    const { cache, here } = await googleFonts(t, { [METADATA]: list, ...answers })
    await assert.rejects(
      here(() => fetchGoogle(cache, name)),
      refused,
    )
  })
}
