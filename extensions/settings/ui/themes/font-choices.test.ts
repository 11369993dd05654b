import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { FontsHere } from '#packages/contracts'
import { openState } from './font-choices.ts'

test('an open font that the computer has already isn’t called missing', () => {
  const inter = { family: 'Inter', from: 'fetched' as const }
  const fonts: FontsHere = { system: 'linux', faces: [], open: [{ id: 'inter', state: 'missing' }] }
  assert.equal(openState(inter, 'text', fonts)?.state, 'missing')
  const faces = [{ family: 'Inter', kind: 'text' as const }]
  assert.equal(openState(inter, 'text', { ...fonts, faces }), undefined)
})
