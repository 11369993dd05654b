import assert from 'node:assert/strict'
import { globSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import type { FunctionDef } from '#packages/contracts'
import { compile, functionsOf, reference } from '#packages/workflow'

const root = join(import.meta.dirname, '..')

const event = (kind: string, fields: string[]) => ({
  origin: 'lab',
  kind,
  words: `a ${kind}`,
  filters: { tool: 'a tool’s name' },
  fields: Object.fromEntries(fields.map((field) => [field, 'text'])),
})
const events = {
  'lab.file.ran': event('file.ran', ['name', 'link']),
  'lab.file.failed': event('file.failed', ['name', 'link', 'error']),
}

test('every example that models read calls functions that are there', async () => {
  const files = globSync('connectors/*/functions/*.ts', { cwd: root })
  const modules = await Promise.all(files.map((file) => import(join(root, file))))
  const list = () => modules.map(({ fn }) => fn as FunctionDef)
  const functions = functionsOf({ list })

  const examples = [...reference().matchAll(/^```js\n(.*?)^```$/gms)].map(([, code = '']) => code)
  assert.ok(examples.length > 5)
  for (const example of examples) {
    const owner = example.includes('inbox:') ? 'inbox' : 'spaces'
    const result = compile(example, { functions }, { owner, events, out: 'optional' })
    assert.ok(result.ok, result.ok ? '' : `${result.error}\n${example}`)
  }
})
