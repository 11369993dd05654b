import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { ENGINE, SCREEN } from './surface.ts'

const ROOT = join(import.meta.dirname, '../../..')

// An extension’s author writes against these files, and the child or the window serves the names.
for (const { name, names, types } of [...ENGINE, ...SCREEN]) {
  test(`the types of ${name} tell exactly what it exports`, () => {
    const text = readFileSync(join(ROOT, types), 'utf8')
    const declarations = text.matchAll(/^export (?:function|const|\{) ?(\w+)/gm)
    assert.deepEqual([...declarations].map(([, word]) => word).sort(), [...names].sort())
  })
}
