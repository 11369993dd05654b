import assert from 'node:assert/strict'
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { loadEnv } from './env-file.ts'
import { takeHand } from './hand.ts'

function folderFor(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

const UNREADABLE = 'the secrets this machine was handed aren’t in a file it can read'

for (const [text, hand, env] of [
  [
    '{"TESSARY_TOKEN":"t","TESSARY_SECRETS_KEY":"k","TESSARY_JOIN":"","PATH":"/evil"}',
    { token: 't' },
    { TESSARY_SECRETS_KEY: 'k', TESSARY_JOIN: 'before' },
  ],
  ['{"TESSARY_TOKEN":5}', { token: undefined }, { TESSARY_JOIN: 'before' }],
  ['null', { said: UNREADABLE }, { TESSARY_JOIN: 'before' }],
  ['TESSARY_TOKEN=t', { said: UNREADABLE }, { TESSARY_JOIN: 'before' }],
  [
    undefined,
    { said: 'the secrets this machine was handed couldn’t be read (ENOENT)' },
    { TESSARY_JOIN: 'before' },
  ],
] as const) {
  test(`what the engine is handed in ${text ?? 'a missing file'}`, (t) => {
    const file = join(folderFor(t), 'hand.json')
    if (text) writeFileSync(file, text)
    const given: NodeJS.ProcessEnv = { TESSARY_HAND: file, TESSARY_JOIN: 'before' }
    assert.deepEqual(takeHand(given), hand)
    assert.deepEqual(given, env)
    assert.equal(existsSync(file), false)
  })
}

test('an engine that is handed a folder starts without its secrets', (t) => {
  const folder = folderFor(t)
  const failure = 'the secrets this machine was handed couldn’t be read (EISDIR)'
  assert.deepEqual(takeHand({ TESSARY_HAND: folder }), { said: failure })
})

test('a .env file adds what the environment lacks', (t) => {
  const folder = folderFor(t)
  const lines = [
    '# A=comment',
    "export  QUOTED = 'two words' \r",
    'HALF="open',
    'HASH=a # b',
    'EMPTY=',
    'lower=case',
    'SET=new',
    'BLANK=new',
  ]
  writeFileSync(join(folder, '.env'), lines.join('\n'))
  const deep = join(folder, 'a/b')
  mkdirSync(deep, { recursive: true })

  const before = { SET: 'old', BLANK: '' }
  const env = { ...before }
  loadEnv(env, deep)
  assert.deepEqual(env, { ...before, QUOTED: 'two words', HALF: '"open', HASH: 'a # b' })

  const packaged = { TESSARY_PACKAGED: '1' }
  loadEnv(packaged, deep)
  assert.deepEqual(packaged, { TESSARY_PACKAGED: '1' })
  const launch = { ...packaged, TESSARY_ENV_FILE: join(folder, '.env') }
  loadEnv(launch, deep)
  assert.equal(Reflect.get(launch, 'SET'), 'new')
})
