import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fonts } from '#packages/os'
import { advancesFixed, facesOfFile, familyOfNameTable, type ReadAt } from './font-files.ts'

type Name = [platform: number, encoding: number, language: number, id: number, text: string]

const u16 = (...numbers: number[]) =>
  Buffer.concat(numbers.map((number) => Buffer.from([number >> 8, number & 255])))
const u32 = (number: number) => u16(number >>> 16, number & 0xffff)

function nameTable(names: Name[]) {
  const strings = names.map(([platform, , , , text]) =>
    platform === 1 ? Buffer.from(text, 'latin1') : Buffer.from(text, 'utf16le').swap16(),
  )
  const records = names.map(([platform, encoding, language, id], i) => {
    const before = strings.slice(0, i).reduce((sum, { length }) => sum + length, 0)
    return u16(platform, encoding, language, id, strings[i]?.length ?? 0, before)
  })
  return Buffer.concat([u16(0, names.length, 6 + 12 * names.length), ...records, ...strings])
}

/** A font as it lies at `start` of its file. */
function font(tables: Record<string, Buffer>, start = 0) {
  const entries = Object.entries(tables)
  let offset = start + 12 + 16 * entries.length
  const records = entries.map(([tag, { length }]) => {
    const record = Buffer.concat([Buffer.from(tag), u32(0), u32(offset), u32(length)])
    offset += length
    return record
  })
  const header = Buffer.concat([u32(0x00010000), u16(entries.length, 0, 0, 0)])
  return Buffer.concat([header, ...records, ...Object.values(tables)])
}

const family = (text: string) => nameTable([[3, 1, 1033, 1, text]])
const advances = (widths: number[]) => ({
  hhea: Buffer.concat([Buffer.alloc(34), u16(widths.length)]),
  hmtx: Buffer.concat(widths.map((width) => u16(width, 0))),
})
const inMemory =
  (files: Record<string, Buffer>): ReadAt =>
  (file, offset, length) =>
    files[file]?.subarray(offset, offset + length) ?? null

test('the family’s name: English and typographic first', () => {
  const english: Name = [3, 1, 1033, 1, 'Fira\0 Code Light']
  for (const [names, expected] of [
    [[english], 'Fira Code Light'],
    [[english, [3, 1, 1033, 16, 'Fira Code']], 'Fira Code'],
    [[[3, 1, 1031, 16, 'Feuer'], english], 'Fira Code Light'],
    [
      [
        [3, 1, 1031, 1, 'Feuer'],
        [1, 0, 0, 1, 'Caf\x8e'],
      ],
      'Café',
    ],
    [[[3, 0, 1033, 1, 'Symbols']], null],
  ] as [Name[], string | null][]) {
    assert.equal(familyOfNameTable(nameTable(names)), expected)
  }
})

test('monospaced when 95 of 100 characters fit the common width', () => {
  const fixed = (widths: number[]) => {
    const { hhea, hmtx } = advances(widths)
    const file = Buffer.concat([hhea, hmtx])
    const at = (tag: string, offset: number) => ({ tag, offset, length: 0 })
    return advancesFixed('f', at('hhea', 0), at('hmtx', hhea.length), inMemory({ f: file }))
  }
  const some = (count: number, width: number) => Array<number>(count).fill(width)
  assert.equal(fixed([...some(60, 500), ...some(35, 1_000), ...some(5, 321), 0, 0]), true)
  assert.equal(fixed([...some(60, 500), ...some(34, 1_000), ...some(6, 321)]), false)
  assert.equal(fixed(some(19, 500)), false)
})

test('a collection gives each of its fonts; what isn’t a font gives none', () => {
  const first = font({ name: family('Solo') }, 20)
  const post = Buffer.concat([Buffer.alloc(12), u32(1)])
  const second = font({ name: family('Solo Mono'), post }, 20 + first.length)
  const header = Buffer.concat([Buffer.from('ttcf'), u32(0), u32(2), u32(20)])
  const file = Buffer.concat([header, u32(20 + first.length), first, second])
  const read = inMemory({ all: file, cut: file.subarray(0, 30), other: Buffer.alloc(64, 'x') })
  assert.deepEqual(facesOfFile('all', read), [
    { family: 'Solo', fixed: false },
    { family: 'Solo Mono', fixed: true },
  ])
  for (const name of ['cut', 'other', 'none']) assert.deepEqual(facesOfFile(name, read), [])
})

test('a Mac’s fonts come from its files', () => {
  const files = {
    '/Library/Fonts/Menlo.ttf': font({ name: family('Menlo') }),
    '/Library/Fonts/SF.otf': font({ name: family('.SF NS') }),
    '/h/Library/Fonts/a.TTF': font({ name: family('avenir') }),
  }
  const list = fonts({
    platform: 'darwin',
    home: '/h',
    list: (folder) =>
      Object.keys(files)
        .filter((file) => file.startsWith(`${folder}/`))
        .map((file) => file.slice(folder.length + 1)),
    readAt: inMemory(files),
  })
  assert.deepEqual(list, [
    { family: 'avenir', kind: 'text' },
    { family: 'Menlo', kind: 'code' },
  ])
})

test('Windows fonts come from the registry', () => {
  const listing = [
    'HKEY_LOCAL_MACHINE\\SOFTWARE\\Fonts',
    '    Cambria & Cambria Math (TrueType)    REG_SZ    cambria.ttc',
    '    Arial Bold Italic (TrueType)    REG_SZ    arialbi.ttf',
    '    Courier 10,12,15 (All res)    REG_SZ    coure.fon',
    '    Cascadia Code SemiBold (OpenType)    REG_EXPAND_SZ    C:\\c.otf',
  ].join('\r\n')
  const run = (_: string, [, key]: string[]) => (key?.startsWith('HKLM') ? listing : null)
  assert.deepEqual(fonts({ platform: 'win32', run }), [
    { family: 'Arial', kind: 'text' },
    { family: 'Cambria', kind: 'text' },
    { family: 'Cascadia Code', kind: 'code' },
  ])
})

test('other systems’ fonts come from fontconfig', () => {
  const listing = [
    'Fira Code:spacing=100',
    'fira code,Fira Code Light',
    'Odd\\: Name\\, Inc:spacing=0',
    'Noto Color Emoji',
    '',
  ].join('\n')
  assert.deepEqual(fonts({ platform: 'linux', run: () => listing }), [
    { family: 'Fira Code', kind: 'code' },
    { family: 'Odd: Name, Inc', kind: 'text' },
  ])
})
