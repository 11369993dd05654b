import assert from 'node:assert/strict'
import { test } from 'node:test'
import { serverOf, sheetOf } from './own-sheet.ts'

test('a server that is saved as it was shown stays as it was', () => {
  const server = { name: 'notes', token: false, tools: [], at: 1 }
  const command = {
    how: 'command' as const,
    command: 'npx',
    args: ['my notes', '-v'],
    env: ['KEY'],
  }
  assert.deepEqual(serverOf(sheetOf({ ...server, ...command })), {
    name: 'notes',
    command: 'npx "my notes" -v',
    env: 'KEY=',
  })
  const link = { how: 'link', link: 'https://notes.example/mcp', header: 'x-key' } as const
  assert.deepEqual(serverOf(sheetOf({ ...server, ...link })), {
    name: 'notes',
    link: 'https://notes.example/mcp',
    header: 'x-key',
    token: '',
  })
})
