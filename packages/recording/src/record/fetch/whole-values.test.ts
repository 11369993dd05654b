import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Chunk } from '../../types/index.ts'
import { wholeValues } from './whole-values.ts'

test('what a model writes bit by bit stands whole in the event in which it begins', () => {
  const event = (text: string) => `data: {"delta": {"text":${JSON.stringify(text)}}}\n\n`
  const id = 'run-mfx2k9qa4f09c1'
  const texts = ['In /h/me', '/work/a, ', id.slice(0, 9), id.slice(9), '.']
  const stream = [...texts.map(event), ': ping\r\n\u2028data: [DONE]'].join('')
  const at = stream.indexOf('work') + 2
  const chunks: Chunk[] = [
    [1, stream.slice(0, at)],
    [5, stream.slice(at, at + 40)],
    [9, stream.slice(at + 40)],
  ]
  const values = wholeValues({ home: '/h/me/work' })
  for (const [ms, text] of chunks) values.add(ms, text)
  const whole = values.end()

  const becomes = ['In /h/me/work', '/a, ', id, '', '.'].map((text, place) =>
    text === texts[place] ? event(text) : event(text).replace('": {', '":{'),
  )
  assert.equal(
    whole.map(([, text]) => text).join(''),
    [...becomes, ': ping\r\n\u2028data: [DONE]'].join(''),
  )
  assert.deepEqual(
    whole.map(([ms]) => ms),
    [1, 5, 9],
  )
  assert.deepEqual(wholeValues({}).end(), [])
})
