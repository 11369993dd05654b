import assert from 'node:assert/strict'
import { test } from 'node:test'
import { brotliCompressSync, deflateSync } from 'node:zlib'
import { readFont } from './font-file.ts'
import { fontFromName } from './font-name.ts'

type Tables = Record<string, Buffer>

const u16 = (...values: number[]) => Buffer.concat(values.map((value) => bytesOf(value, 2)))
const u32 = (...values: number[]) => Buffer.concat(values.map((value) => bytesOf(value, 4)))

function bytesOf(value: number, length: number) {
  const bytes = Buffer.alloc(length)
  bytes.writeUIntBE(value, 0, length)
  return bytes
}

/** Each name as its number, text, platform and language. */
function nameTable(...names: [number, string, number?, number?][]) {
  let offset = 0
  const texts = names.map(([, text, platform = 3]) =>
    platform === 1 ? Buffer.from(text, 'latin1') : Buffer.from(text, 'utf16le').swap16(),
  )
  const records = names.map(([name, , platform = 3, language = 1033], index) => {
    const length = texts[index]?.length ?? 0
    offset += length
    return u16(platform, 1, language, name, length, offset - length)
  })
  return Buffer.concat([u16(0, names.length, 6 + names.length * 12), ...records, ...texts])
}

const weighs = (weight: number) => u16(4, 0, weight, 5)

/** Two axes, the second from 100 to 900. */
const AXES = Buffer.concat([
  u16(1, 0, 16, 2, 2, 20, 0, 0),
  ...[
    ['opsz', 14, 32],
    ['wght', 100, 900],
  ].map(([tag, least, most]) =>
    Buffer.concat([
      Buffer.from(String(tag)),
      u32(Number(least) << 16, 0, Number(most) << 16),
      u16(0, 0),
    ]),
  ),
])

function plain(tables: Tables) {
  const entries = Object.entries(tables)
  let offset = 12 + entries.length * 16
  const directory = entries.map(([tag, { length }]) => {
    offset += length
    return Buffer.concat([Buffer.from(tag), u32(0, offset - length, length)])
  })
  return Buffer.concat([
    u32(0x00010000),
    u16(entries.length, 0, 0, 0),
    ...directory,
    ...Object.values(tables),
  ])
}

/** A table that packing makes no smaller is stored as it is. */
function woff(tables: Tables) {
  const stored = Object.entries(tables).map(([tag, table]) => {
    const packed = deflateSync(table)
    return { tag, length: table.length, bytes: packed.length < table.length ? packed : table }
  })
  let offset = 44 + stored.length * 20
  const directory = stored.map(({ tag, length, bytes }) => {
    offset += bytes.length
    return Buffer.concat([Buffer.from(tag), u32(offset - bytes.length, bytes.length, length, 0)])
  })
  const head = Buffer.concat([Buffer.from('wOFF'), Buffer.alloc(8), u16(stored.length)])
  return Buffer.concat([
    head,
    Buffer.alloc(44 - head.length),
    ...directory,
    ...stored.map(({ bytes }) => bytes),
  ])
}

/** With outlines before the other tables, which are shorter in the file than their own length says. */
function woff2(tables: Tables) {
  const outlines = Buffer.alloc(300, 7)
  const length = (value: number) => Buffer.from([0x80 | (value >> 7), value & 127])
  const directory = [
    Buffer.concat([Buffer.from([10]), length(5000), length(outlines.length)]),
    Buffer.concat([Buffer.from([11]), length(200), length(0)]),
    Buffer.concat([Buffer.from([10 | (3 << 6)]), length(outlines.length)]),
    Buffer.concat([Buffer.from([1 | (1 << 6)]), length(900), length(outlines.length)]),
    ...Object.entries(tables).map(([tag, table]) =>
      Buffer.concat([Buffer.from([63]), Buffer.from(tag), length(table.length)]),
    ),
  ]
  const packed = brotliCompressSync(
    Buffer.concat([outlines, outlines, outlines, ...Object.values(tables)]),
  )
  const head = Buffer.concat([Buffer.from('wOF2'), Buffer.alloc(8), u16(directory.length, 0)])
  return Buffer.concat([
    head,
    u32(0, packed.length),
    Buffer.alloc(48 - head.length - 8),
    ...directory,
    packed,
  ])
}

const BOLD = { name: nameTable([1, 'Acme Sans Bold'], [2, 'Bold']), 'OS/2': weighs(700) }

for (const [container, wrap] of Object.entries({ plain, woff, woff2 })) {
  test(`a font in a ${container} file`, () => {
    const bold = { family: 'Acme Sans', weight: '700', style: 'normal' }
    assert.deepEqual(readFont(wrap(BOLD)), bold)
    assert.deepEqual(readFont(wrap({ 'OS/2': weighs(700), fvar: AXES, name: BOLD.name })), {
      ...bold,
      weight: '100 900',
    })
    assert.equal(readFont(wrap({ 'OS/2': weighs(700) })), undefined, 'without names')
    assert.equal(readFont(wrap(BOLD).subarray(0, -8)), undefined, 'cut off')
  })
}

for (const [why, tables, reading] of [
  [
    'typographic names win',
    {
      ...BOLD,
      name: nameTable([1, 'Acme Sans Cond'], [2, 'Bold'], [16, 'Acme Sans'], [17, 'Bold Italic']),
    },
    { family: 'Acme Sans', weight: '700', style: 'italic' },
  ],
  [
    'only the last word of a style goes; its words give the weight',
    { name: nameTable([1, 'Acme Sans Bold Italic'], [2, 'Semibold Oblique']) },
    { family: 'Acme Sans Bold', weight: '600', style: 'italic' },
  ],
  [
    'English for Windows comes before the first',
    {
      name: nameTable(
        [1, 'Mac', 1, 0],
        [1, 'Fenster', 3, 1031],
        [1, 'Window'],
        [1, 'Pane'],
        [2, 'Thin', 1, 0],
      ),
    },
    { family: 'Window', weight: '100', style: 'normal' },
  ],
  [
    'else the first',
    { name: nameTable([1, 'Other', 2], [1, 'Caf\x8e', 1, 0], [1, 'Fenster', 3, 1031]) },
    { family: 'Café', weight: '400', style: 'normal' },
  ],
] as const) {
  test(`what a font says: ${why}`, () => assert.deepEqual(readFont(plain(tables)), reading))
}

test('a file that is no font', () => {
  assert.equal(readFont(Buffer.from('wOF2 but nothing else of a font')), undefined)
  assert.equal(readFont(new Uint8Array()), undefined)
})

for (const [file, family, weight, style] of [
  ['InterVariable.ttf', 'Inter Variable', '100 900', 'normal'],
  ['Inter_VF-Italic.ttf', 'Inter', '100 900', 'italic'],
  ['Inter-ExtraLight.ttf', 'Inter', '200', 'normal'],
  ['Inter_Extra_Light.ttf', 'Inter', '300', 'normal'],
  ['JetBrainsMono-BoldItalic.woff2', 'Jet Brains Mono', '700', 'italic'],
  ['-Bold.otf', '-Bold', '700', 'normal'],
] as const) {
  test(`a font called ${file}`, () =>
    assert.deepEqual(fontFromName(file), { family, weight, style }))
}
