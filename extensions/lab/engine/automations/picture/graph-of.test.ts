import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { compileProgram } from '../records/compile-program.ts'
import { graphOf } from './graph-of.ts'

async function pictured(t: TestContext, program: string) {
  const { e, add } = await testApp(t)
  add('lab.send_line', () => ({ summary: 'Sent' }))
  const compiled = inEngine(e, () => compileProgram(program))
  assert.ok(compiled.ok, JSON.stringify(compiled))
  return graphOf(compiled.graph, compiled.trigger, {
    model: '@openrouter/acme/m1',
    held: new Map([['notify-2', 'Held back: would notify']]),
  })
}

const CASES: [why: string, program: string, lines: string[]][] = [
  [
    'reads nothing follows its start',
    `when({ every: '1d 09:00' })\nnotify('Hi')`,
    ['0/0 when: 09:00', '1/0 notify-2: notify < when'],
  ],
  [
    'computes is joined through that to what it reads',
    `when({ event: 'lab.document.added', in: 'incoming', name: '*.csv' })
     const words = llm({ prompt: input.item.name })
     const long = compute((text) => text.length, (await words).text)
     notify(\`\${await long}\`)`,
    ['0/0 when: incoming/*.csv', '1/0 words: words < when', '2/0 notify-4: notify < words'],
  ],
  [
    'branches has one diamond for each condition',
    `when({ event: 'lab.file.ran', tool: 'python' })
     if (input.item.exit === 0) {
       call('lab.send_line', {})
       notify('Well')
     } else notify('Bad')`,
    [
      '0/0 when: Python ran',
      '1/-0.5 if-1: exit 0? < when',
      '2/-1 call-3: line < if-1',
      '2/0 notify-4: notify < if-1',
      '1/0.5 if-2: exit ≠ 0? < when',
      '2/1 notify-5: notify < if-2',
    ],
  ],
]

for (const [why, program, lines] of CASES) {
  test(`the picture of a program that ${why}`, async (t) => {
    const { steps, joins } = await pictured(t, program)
    const boxes = steps.map(({ id, col, lane, word }) => {
      const follows = joins.filter(({ to }) => to === id).map(({ from }) => from)
      return `${col}/${lane} ${id}: ${word}${follows.length > 0 ? ` < ${follows.join(' ')}` : ''}`
    })
    assert.deepEqual(boxes, lines)
  })
}

test('what its steps say of themselves', async (t) => {
  const { steps } = await pictured(
    t,
    `when({ event: 'lab.document.added', in: 'incoming' })
notify('Hi')
const words = llm({ prompt: input.item.name })
notify((await words).text, { do: 'Read it' })`,
  )
  assert.deepEqual(
    steps.map(({ kind, mark, says }) => [kind, mark, says]),
    [
      [
        'function',
        undefined,
        'when: lab.document.added in incoming · a file added in Documents, in Documents › incoming, read as input.item',
      ],
      ['engine', undefined, 'Held back: would notify'],
      ['model', 'acme', 'words = llm(…) · @openrouter/acme/m1, the Automations row'],
      ['engine', undefined, 'notify: one line in your Notifications'],
    ],
  )
})
