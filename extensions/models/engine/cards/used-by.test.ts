import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { LibraryModel } from '#packages/models'
import { testModels } from '../test-models.ts'
import { removingLine, usedByOf } from './used-by.ts'

test('which work a model does, and what taking it out would change', async (t) => {
  const { e, within } = await testModels(t, { states: { 'claude-code': 'ready' } })
  const { library, who } = e.models
  const removing = (id: string) => {
    const model = library.get(id) as LibraryModel
    const usedBy = within(() => usedByOf(model))
    return { usedBy, line: within(() => removingLine(model, usedBy)) }
  }

  const opus = removing('anthropic/claude-opus-5.5')
  assert.deepEqual(opus.usedBy[0], {
    app: 'design',
    role: 'pages',
    label: 'Design: drawing pages',
    through: { name: 'Claude Code', provider: 'claude-code', logo: 'claude-code' },
    tier: 'subscription',
    price: 'On your plan',
  })
  const haiku = removing('anthropic/claude-haiku-5.5')
  assert.deepEqual(haiku.usedBy[0]?.through, {
    name: 'OpenRouter',
    provider: 'openrouter',
    logo: 'openrouter',
  })

  const next = library.next('anthropic/claude-haiku-5.5')?.name
  who.setDefault('design', 'pages', { helper: 'claude-code', model: 'sonnet' })
  const same = `(${library.next('anthropic/claude-sonnet-5.5')?.name} does the same job)`
  for (const [id, line] of [
    ['anthropic/claude-opus-5.5', 'Code and Extensions keep it on your plan.'],
    [
      'anthropic/claude-haiku-5.5',
      `Quick work stops until you pick another (${next} does the same job).`,
    ],
    [
      'anthropic/claude-sonnet-5.5',
      `Lab, Make it yours, Writing and Automations stop until you pick another ${same}.`,
    ],
    ['microsoft/trellis-2', '3D stops until you pick another.'],
    ['meshy/meshy-6', 'No work defaults to it.'],
  ] as const) {
    assert.equal(removing(id).line, `${line} You can add it back any time.`)
  }
})
