import assert from 'node:assert/strict'
import { symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { testFolder } from '../test-folder.ts'
import { typesOf } from './types-of.ts'

const FUNCTION = `import { defineFunction, z } from '@tessary/extension-sdk'
export const fn = defineFunction({
  name: 'coffee.add',
  tier: 'action',
  says: 'Add a cup',
  input: z.object({ cups: z.number() }),
  effect: ['changes'],
  async run({ cups }) {
    return { summary: cups.toFixed(), data: { cups } }
  },
})
`

const SCREEN = `import { Btn } from '@tessary/ui'
import { useState } from 'react'
import './screen.css'
export default function Coffee() {
  const [cups, setCups] = useState(0)
  return <Btn onClick={() => setCups(cups + 1)}>{cups}</Btn>
}
`

test('an extension is checked with all that it may import', async (t) => {
  const folder = testFolder(t, {
    'functions/add.ts': FUNCTION,
    'ui/index.tsx': SCREEN,
    'ui/screen.css': '',
  })
  assert.deepEqual(await typesOf(folder), { ok: true })
})

test('errors are told by file and line, also through a link', async (t) => {
  const folder = testFolder(t, {
    'place/ui/index.tsx': `const sizes: { cup: { ml: number } } = { cup: { ml: 'big' } }
      export const all: { cup: { ml: string } } = sizes`,
  })
  symlinkSync(join(folder, 'place'), join(folder, 'link'))
  assert.deepEqual(await typesOf(join(folder, 'link')), {
    ok: false,
    lines: [
      "ui/index.tsx:1: Type 'string' is not assignable to type 'number'.",
      "ui/index.tsx:2: Type '{ cup: { ml: number; }; }' is not assignable to type '{ cup: { ml: string; }; }'.",
    ],
    more: 0,
  })
})
