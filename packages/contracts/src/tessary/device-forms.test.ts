import assert from 'node:assert/strict'
import { test } from 'node:test'
import { aboutOf, kindOfOffer, offerAboutOf, workOf } from './device-forms.ts'

for (const [said, work] of [
  [{ form: 'macbook' }, { form: 'macbook' }],
  [
    { form: 'mini', system: 'windows' },
    { form: 'mini', system: 'windows' },
  ],
  [
    { form: 'laptop', system: 'beos' },
    { form: 'laptop', system: 'linux' },
  ],
  [{ form: 'phone', system: 'mac' }, {}],
  ['laptop', {}],
] as const) {
  test(`${JSON.stringify(said)} is the work device ${JSON.stringify(work)}`, () => {
    assert.deepEqual(workOf(said), work)
  })
}

test('only who comes by a pasted link can be a work device', () => {
  const about = { form: 'desktop', browser: `  Fire\n\nfox ${'x'.repeat(80)}` }
  assert.deepEqual(offerAboutOf(about, 'link'), { form: 'desktop', system: 'linux' })
  const browser = `Fire fox ${'x'.repeat(55)}`
  assert.deepEqual(offerAboutOf(about, 'digits'), { form: 'desktop', browser })
  assert.deepEqual(aboutOf({ form: 'mini', browser: ' ' }), {})

  const kinds = [
    kindOfOffer('link', 'compute'),
    kindOfOffer('link', 'mini'),
    kindOfOffer('digits', 'compute'),
  ]
  assert.deepEqual(kinds, ['machine', 'mac', 'web'])
})
