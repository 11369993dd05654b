import assert from 'node:assert/strict'
import { mkdirSync } from 'node:fs'
import { test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { testHost } from '../test-host.ts'
import { inTurn } from './turns.ts'
import { watchPrograms } from './watch-programs.ts'

test('programs changed outside the app are looked at once, and one failure stops no other', async (t) => {
  const { folder, write, within } = testHost(t)
  mkdirSync(folder.path('a'), { recursive: true })
  mkdirSync(folder.path('b'))
  const looked: string[] = []
  const logged: string[] = []
  const stop = within(() =>
    watchPrograms({
      root: folder.root,
      match: (file) => /^(\w+)\/(program\.js|scripts\/)/.exec(file)?.[1],
      look(key) {
        looked.push(`${key} ${inTurn(key)}`)
        if (key === 'a') throw new Error('no such record')
      },
      log: (line) => logged.push(line),
    }),
  )
  t.after(stop)
  for (let n = 0; n < 10; n++) write('a/program.js', `${n}`)
  write('b/files/out.txt', 'written by a run')
  write('b/program.js', '1')
  while (looked.length < 2) await setTimeout(20)
  assert.deepEqual(looked.sort(), ['a false', 'b false'])
  assert.deepEqual(logged, ['a change to a program wasn’t looked at'])
})
