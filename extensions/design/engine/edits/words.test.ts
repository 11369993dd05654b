import assert from 'node:assert/strict'
import { test } from 'node:test'
import { screenMeta } from '../scaffold/screen-meta.ts'
import { nameFromPrompt } from './name-from-prompt.ts'
import { titled, titleText } from './titled.ts'
import { withFamily } from './with-family.ts'

for (const [source, why] of [
  ['', 'there is none'],
  ["export const title = 'Home'\n", 'single quotes'],
  ['export const title = "Today\'s";\n', 'a quote of the other kind'],
  ["export const title: string = 'Today\\'s'\n", 'a type and an escaped quote'],
  ['export const title = `Home`; export const lang = "de"\n', 'more on its line'],
  ["export const title = 'A' + 'B' // two\n", 'words put together'],
  ["export const title = 'A'\nexport const title = 'B'\n", 'two of them'],
] as const) {
  test(`a screen gets exactly one title line: ${why}`, () => {
    const name = titleText('Today\'s "best\\$&"')
    const text = titled(`${source}export default function Home() {}\n`, name)
    assert.equal(screenMeta(text).title, 'Today’s “best/$&”')
    assert.equal(text.match(/const title/g)?.length, 1)
    assert.match(text, /^export default function Home/m)
    if (source.includes('lang')) assert.equal(screenMeta(text).lang, 'de')
  })
}

for (const [value, font, expected] of [
  [
    '600 48px/1.1 -apple-system, system-ui, sans-serif',
    { family: 'Inter', role: 'sans' },
    '600 48px/1.1 "Inter", system-ui, sans-serif',
  ],
  ['1.5rem "Font 12px Bold"', { family: 'Lora', role: 'serif' }, '1.5rem "Lora", Georgia, serif'],
  [
    'italic 12pt / 24px Code',
    { family: 'Code' },
    'italic 12pt / 24px "Code", system-ui, sans-serif',
  ],
  ['var(--x)', undefined, '400 16px/1.5 -apple-system, system-ui, sans-serif'],
] as const) {
  test(`${value} in ${font?.family ?? 'the system’s font'}`, () => {
    assert.equal(withFamily(value, font), expected)
  })
}

for (const [prompt, name] of [
  ['Make me a photo of a sunny beach with palm trees, for the hero', 'Sunny beach with palm trees'],
  ['please draw the old harbour with a boat and more', 'Old harbour with a boat'],
  ['A quiet street at night in the rain', 'Quiet street at night'],
  ['draw', 'Draw'],
  ['…', '…'],
  [', and then', 'Picture'],
] as const) {
  test(`“${prompt}” is called ${name}`, () => assert.equal(nameFromPrompt(prompt), name))
}
