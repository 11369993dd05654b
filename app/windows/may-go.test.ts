import assert from 'node:assert/strict'
import { test } from 'node:test'
import { isOwnPage, mayGo } from './may-go.ts'

const UI = 'http://localhost:5173/'

for (const [address, own, goes, opened] of [
  ['tessary-window://screens/index.html#/chat', undefined, true, []],
  ['tessary-window://screens/frame.html', undefined, false, []],
  ['tessary-window://screens.a.example/index.html', undefined, false, []],
  ['file:///index.html', undefined, false, []],
  ['https://a.example/', undefined, false, ['https://a.example/']],
  ['mailto:ann@a.example', undefined, false, ['mailto:ann@a.example']],
  ['ms-msdt:/id', undefined, false, []],
  [`${UI}?x#/chat`, UI, true, []],
  // It only begins like the person’s own.
  ['http://localhost:51730/', UI, false, ['http://localhost:51730/']],
] as const) {
  test(`${address} ${goes ? 'may' : 'may not'} stand in a window of ${own ?? 'the app'}`, () => {
    const outside: string[] = []
    const openOutside = async (address: string) => void outside.push(address)
    const platform = { env: { TESSARY_UI_URL: own }, openOutside }
    assert.equal(mayGo(platform, address), goes)
    assert.deepEqual(outside, opened)
  })
}

for (const [address, isOwn] of [
  ['tessary-window://screens/index.html#/chat', true],
  ['tessary-window://screens/', true],
  ['tessary-window://screens/frame.html', false],
  ['http://127.0.0.1:4711/', false],
  ['null', false],
] as const) {
  test(`${address} ${isOwn ? 'is' : 'isn’t'} a page of ours, which may do what pages can`, () =>
    assert.equal(isOwnPage({ env: {} }, address), isOwn))
}
