import assert from 'node:assert/strict'
import { test } from 'node:test'
import { declaredId, idOfName, idWrong, slug } from './ids.ts'

test('an id comes of any text, and says why it can’t be one', () => {
  assert.equal(slug('2Cool-Tool!'), 'cooltool')
  assert.equal(slug('…42'), 'mine')
  assert.equal(idOfName('42'), '')
  assert.equal(idOfName('Tea '.repeat(20)).length, 32)
  assert.equal(declaredId({ id: 'Notes' }), 'notes')
  assert.equal(declaredId({ id: 'my-notes' }), undefined)
  assert.equal(idWrong('notes2'), undefined)
  assert.match(idWrong('Notes') ?? '', /^“Notes” can’t be its id/)
  assert.match(idWrong('') ?? '', /^Type its id/)
})
