import assert from 'node:assert/strict'
import { test } from 'node:test'
import { MARKS } from '../shell/mark.ts'
import { readLogo } from './read-logo.ts'

const SHAPE = '<path class="t1" d="M0 0h9v9z"/>'

for (const [logo, svg, why] of [
  [SHAPE, `<svg viewBox="0 0 24 24">${SHAPE}</svg>`, 'an inside stands on the 24 by 24 grid'],
  [` <svg viewBox="0 0 9 9">${SHAPE}</svg> `, `<svg viewBox="0 0 9 9">${SHAPE}</svg>`, 'whole'],
] as const) {
  test(`in the page: ${why}`, () => assert.deepEqual(readLogo(logo), { svg }))
}

for (const logo of [
  '<path d="M0 0"/><script>alert(1)</script>',
  '<path onclick="alert(1)" d="M0 0"/>',
  '<path style="background:url(http://x.test)" d="M0 0"/>',
  '<path fill="url(#a-blend)" d="M0 0"/><defs><linearGradient id="a-blend"/></defs>',
  '</svg><img src=x onerror=alert(1)><svg>',
  'plain words',
]) {
  test(`a picture of its own: ${logo}`, () => {
    assert.match(JSON.stringify(readLogo(logo)), /^\{"picture":"data:image\/svg\+xml,/)
  })
}

test('a picture of its own has the name that browsers ask for', () => {
  const picture = decodeURIComponent(
    JSON.stringify(readLogo('<svg viewBox="0 0 9 9"><defs/></svg>')),
  )
  assert.ok(picture.includes('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9">'))
})

test('every mark of the kit takes the page’s colours', () => {
  const odd = Object.entries(MARKS).filter(([, mark]) => 'picture' in readLogo(mark))
  assert.deepEqual(odd, [])
})
