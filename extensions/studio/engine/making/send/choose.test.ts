import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import type { By } from '#packages/contracts'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { offered } from '../models/offered.ts'
import { entryOf } from '../models/registry.ts'
import { partOf } from '../rules/parts.ts'
import type { OutputKind } from '../types/records.ts'
import { choose } from './choose.ts'
import { testSending } from './test-sending.ts'
import { unreachable } from './unreachable.ts'

const KLEIN = 'black-forest-labs/flux.2-klein-4b'
const GPT = 'openai/gpt-image-2.5-sunburst'
const THINKING = 'Studio’s models don’t take a thinking setting, so it works as usual'

interface Row {
  why: string
  part: string
  kinds?: OutputKind[]
  by?: By
  model: string
  from: 'you' | 'set' | 'default'
  note?: string
}

const ROWS: Row[] = [
  { why: 'the person’s default', part: 'i-words', model: KLEIN, from: 'set' },
  {
    why: 'Studio’s pick where that can’t do it',
    part: 'i-cutout',
    model: GPT,
    from: 'default',
    note: 'your default for pictures, FLUX.2 [klein] 4B, can’t do a photo without its background, so Studio’s pick does it',
  },
  {
    why: 'a run’s id',
    part: 'i-words',
    by: { model: `@openrouter/${GPT}` },
    model: GPT,
    from: 'you',
  },
  {
    why: 'a name',
    part: 'i-words',
    by: { model: 'GPT Image 2.5 Sunburst' },
    model: GPT,
    from: 'you',
  },
  {
    why: 'whoever, without the thinking',
    part: 't-ask',
    by: { effort: 'high' },
    model: 'google/gemini-4-argon',
    from: 'default',
    note: THINKING,
  },
  {
    why: 'one that takes what is attached',
    part: 'v-photo',
    kinds: ['image'],
    model: 'google/veo-3.1-fast',
    from: 'default',
  },
]

test('a named model goes before the person’s default, and that before Studio’s pick', async (t) => {
  const { e, here } = await testSending(t)
  e.models.who.setDefault('studio', 'image', { model: KLEIN })
  for (const { why, part: id, kinds = [], by, model, from, note } of ROWS) {
    const part = partOf(id)
    assert.ok(part)
    const choice = here(() => choose(part, kinds, by, offered()))
    assert.deepEqual(
      { ...choice, model: choice.model.id },
      { model, by: from, ...(note && { note }) },
      why,
    )
  }
})

test('a picture’s model is no reason to connect Runware, which only makes videos here', async (t) => {
  const { e } = await testApp(t, join(import.meta.dirname, '../../..'), { env: {} })
  const flux = entryOf('black-forest-labs/flux.2-pro')
  assert.ok(flux)
  const { fix } = inEngine(e, () => unreachable(flux))
  assert.equal(fix, 'Connect OpenRouter in Settings › Accounts, then ask again.')
})
