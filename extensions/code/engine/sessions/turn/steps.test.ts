import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Handback } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { HelperStep } from '#packages/helpers'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { testCode } from '../../test-code.ts'
import type { CodeSession } from '../../types.ts'

const began = (id: string, tool: string, input: object): HelperStep => ({
  kind: 'step',
  id,
  state: 'doing',
  text: `Used ${tool}`,
  tool,
  input,
})
const ended = (id: string, more: Partial<HelperStep> = {}): HelperStep => ({
  kind: 'step',
  id,
  state: 'done',
  text: '',
  ...more,
})

function changedBy({ tasks }: Engine, { task }: CodeSession) {
  return (tasks.get(task)?.handback as Handback | undefined)?.changed
}

test('each step is told with what it changed, and the task hands back the whole', async (t) => {
  const edit = { file_path: 'a.txt', old_string: 'two', new_string: 'three\nfour' }
  const { driver } = fakeHelper([
    {
      steps: [
        began('1', 'Write', { file_path: 'a.txt', content: 'one\ntwo\n' }),
        ended('1', { before: null }),
        began('2', 'Edit', edit),
        ended('2', { before: 'one\ntwo\n' }),
        began('3', 'Bash', { command: 'make' }),
        ended('3', { state: 'failed', output: 'no rule', exit: 2, detail: 'exit 2' }),
        ended('4'),
      ],
    },
  ])
  const { e, start, over, thread } = await testCode(t, driver)
  const session = await start('Count')
  await over(session)
  assert.deepEqual(
    e.runs.stepsOf(session.run).map(({ text, state, detail }) => [text, state, detail]),
    [
      ['Write a.txt', 'done', undefined],
      ['Edit a.txt', 'done', undefined],
      ['Bash make', 'failed', 'exit 2'],
    ],
  )
  assert.deepEqual(
    thread(session).flatMap((entry) =>
      entry.kind === 'result' ? [[entry.call.id, entry.text, entry.call.args.exit]] : [],
    ),
    [
      ['1:1', 'done', undefined],
      ['1:2', 'done', undefined],
      ['1:3', 'failed', 2],
    ],
  )
  assert.deepEqual(changedBy(e, session), ['a.txt: new, +4 −1'])
})

test('what Codex says that it changed counts before the files, which may have changed since', async (t) => {
  const changes = [{ path: 'a.txt', kind: { type: 'update' }, diff: '@@ -1 +1 @@\n-one\n+two\n' }]
  const steps = [began('1', 'apply_patch', { files: ['a.txt'] }), ended('1', { changes })]
  const { driver } = fakeHelper([{ steps }], 'codex')
  const { e, start, over } = await testCode(t, driver)
  const session = await start('Count')
  await over(session)
  assert.deepEqual(changedBy(e, session), ['a.txt: changed, +1 −1'])
})

test('a patch that Codex’s events leave out comes from the files', async (t) => {
  const write = (text: string) => () => writeFileSync(join(folder(), 'a.txt'), text)
  const { driver } = fakeHelper(
    [
      {
        steps: [
          write('one\n'),
          began('1', 'apply_patch', { files: ['a.txt'] }),
          write('two\n'),
          ended('1'),
        ],
      },
    ],
    'codex',
  )
  const { e, start, over, project } = await testCode(t, driver)
  const folder = () => project.folder
  const session = await start('Count')
  await over(session)
  assert.deepEqual(changedBy(e, session), ['a.txt: changed, +1 −1'])
})
