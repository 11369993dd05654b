import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { describe, test } from 'node:test'
import { hasChrome, inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { testFolder } from '../test-folder.ts'
import { keepDoor } from './door.ts'
import { engineAnswer } from './engine-answer.ts'
import { look } from './look.ts'
import { shotFile } from './shots.ts'
import { keepDark } from './window-dark.ts'

describe('a screen', { skip: hasChrome() ? false : 'no Chrome here: npm test brings one' }, () => {
  test('is photographed with what it reads, and its errors come along', async (t) => {
    const { e, door } = await testApp(t)
    door.get('/mine/cups/today', (c) => c.json({ cups: 3 }))
    const dir = testFolder(t, {
      'ui/index.tsx': `import { useEffect, useState } from 'react'
        import { Btn, Markdown } from '@tessary/ui'
        import './cups.css'
        alert(crypto.randomUUID())
        export default function Cups({ read }) {
          const [cups, setCups] = useState()
          useEffect(() => void read('/today').then((today) => setCups(today.cups)), [])
          useEffect(() => {
            if (!cups) return
            for (const n of [1, 2]) console.error('There are', cups, 'cups')
            const isDark = matchMedia('(prefers-color-scheme: dark)').matches
            console.error(document.title, __look.name, isDark ? 'dark' : 'light')
            setInterval(() => document.querySelector('pre [style]') && console.error('coloured'), 20)
          }, [cups])
          return <><Btn>{cups} cups</Btn><Markdown>{'~~~js\\nlet cups = 3\\n~~~'}</Markdown></>
        }`,
      'ui/cups.css': 'button { color: var(--ink) }',
    })
    const take = (folder: string) =>
      inEngine(e, () => {
        keepDoor(door)
        keepDark(true)
        return look({ dir: folder, id: 'cups', name: 'Cups & <Co>', answer: engineAnswer('cups') })
      })

    const shot = await take(dir)
    assert.deepEqual(
      { ...shot, at: 0 },
      {
        file: shotFile(dir, 1),
        n: 1,
        at: 0,
        errors: ['There are 3 cups', 'Cups & <Co> Cups & <Co> dark', 'coloured'],
        still: true,
      },
    )
    const png = readFileSync(shotFile(dir, 1))
    assert.deepEqual([png.readUInt32BE(16), png.readUInt32BE(20)], [1100, 700])
    assert.equal((await take(dir)).file, shotFile(dir, 2))

    assert.deepEqual(await take(testFolder(t, {})), {
      line: 'No picture: it has no screen yet (ui/index.tsx).',
    })
    assert.deepEqual(await take(testFolder(t, { 'ui/index.tsx': '<' })), {
      line: 'No picture: its screen doesn’t bundle.',
    })
  })
})
