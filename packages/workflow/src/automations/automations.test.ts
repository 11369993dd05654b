import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testAutomations } from '../test-automations.ts'
import { workflows } from '../workflows.ts'
import { memoryAutomations } from './memory-automations.ts'

const PROGRAM =
  "const n = param('n', { description: 'A number' })\ncall('notes.send', { n })\nout(n)"

/** The store of automations by itself, with what it keeps in hand. */
async function testStore(t: Parameters<typeof testAutomations>[0]) {
  const app = await testAutomations(t)
  const automations = memoryAutomations()
  const log: string[] = []
  const flow = workflows({
    ...app.e,
    models: undefined,
    automations,
    log: (line) => log.push(line),
  })
  return { ...app, automations, log, flow }
}

for (const [name, rest] of [
  ['My Flow', ', like "my-flow".'],
  ['!?', '.'],
  ['a--b', ', like "a-b".'],
  ['x'.repeat(65), `, like "${'x'.repeat(64)}".`],
] as const) {
  test(`an automation isn’t called ${name}`, async (t) => {
    const { flow } = await testStore(t)
    const line = `"${name}" cannot be a workflow's name: use lowercase letters, digits and single dashes between them, up to 64 characters${rest}`
    assert.throws(() => flow.createWorkflow('s', name, 'out(1)'), { line, status: 400 })
  })
}

test('what was vetted runs, and only as long as its program is the same', async (t) => {
  const { flow, automations, sent } = await testStore(t)
  const { id, vetted, revision } = flow.createWorkflow('s', ' über-7 ', PROGRAM)
  assert.deepEqual({ vetted, number: revision.number }, { vetted: null, number: 1 })
  await assert.rejects(flow.runWorkflow('s', 'über-7', { n: 1 }), { status: 403 })
  await flow.runWorkflow('s', 'über-7', { n: 1 }, { trial: true })

  flow.vetWorkflow('s', 'über-7', 1)
  flow.reviseWorkflow('s', 'über-7', `${PROGRAM}\n// later`, { expected: 1 })
  assert.throws(() => flow.reviseWorkflow('s', 'über-7', 'out(2)', { expected: 1 }), {
    line: '“über-7” was changed since version 1: its latest version is 2; read version 2 and make the change on it.',
  })
  const { ended, revision: ran } = await flow.runWorkflow('s', 'über-7', { n: 2 })
  assert.deepEqual({ ended, ran, sent }, { ended: 'done', ran: 1, sent: [1, 2] })

  const page = flow.runs.of('s', 'über-7', { limit: 0 })
  assert.deepEqual(
    { ran: page.runs.map((run) => run.revision), more: page.more },
    { ran: [1], more: true },
  )

  const record = automations.get(id)
  const stored = record && automations.revision(record, 1)
  assert.ok(stored)
  automations.putRevision(record, { ...stored, program: `${stored.program}\nout(3)` })
  assert.match(flow.getWorkflow('s', 'über-7').vettingLost ?? '', /its program was changed since/)
  await assert.rejects(flow.runWorkflow('s', 'über-7', { n: 3 }), { status: 403 })
  assert.throws(() => flow.vetWorkflow('s', 'über-7', 1), /was changed after it was saved/)
  automations.putRevision(record, stored)
  assert.equal(flow.getWorkflow('s', 'über-7').vetted, 1)
})

test('a vetted program whose function went fails at once', async (t) => {
  const { e, flow } = await testStore(t)
  flow.createWorkflow('s', 'a', PROGRAM)
  flow.vetWorkflow('s', 'a', 1)
  e.registry.remove('notes.send')
  const { id, ended, reason } = await flow.runWorkflow('s', 'a', { n: 1 })
  assert.equal(ended, 'failed')
  assert.match(reason ?? '', /^version 1 of a no longer compiles, .*:\n2:1 {2}/)
  assert.deepEqual(e.runs.get(id)?.error?.line, 'It stopped short.')
  assert.deepEqual(
    flow.runs('s', 'a').map((run) => run.id),
    [id],
  )
})

test('a schedule runs what is vetted, and ends with its automation', async (t) => {
  const { e, flow, log, sent } = await testStore(t)
  const { id } = flow.createWorkflow('s', 'a', PROGRAM)
  assert.throws(() => flow.schedule('s', 'a', 59_999), { status: 400 })
  const { every, next } = flow.schedule('s', 'a', 60_000.4, { n: 7 })
  assert.deepEqual({ every, isDue: (next ?? 0) > Date.now() }, { every: 60_000, isDue: true })

  const job = `spaces.workflow:${id}`
  async function comes() {
    const armed = e.jobs.get(job)
    if (armed) e.jobs.add({ ...armed, at: 0 })
    await e.jobs.tick()
    while (e.jobs.get(job)?.state === 'running') await new Promise((done) => setImmediate(done))
  }
  await comes()
  assert.deepEqual(log, ['a in s: its time came, and nothing is vetted, so nothing ran'])
  flow.vetWorkflow('s', 'a', 1)
  await comes()
  assert.deepEqual(sent, [7])
  flow.trashWorkflow('s', 'a')
  assert.equal(e.jobs.get(job)?.state, 'cancelled')
  flow.createWorkflow('s', 'a', 'out(1)')
})

test('a form asks for params as the functions that take them do', async (t) => {
  const { flow } = await testStore(t)
  const program = `const many = param('many', { description: 'How many', list: true, default: [1] })
const n = param('n', { description: 'A number' })
call('notes.send', { n })
out(many)`
  flow.createWorkflow('s', 'a', program)
  const types = flow.paramsOf('s', 'a').map(({ name, type }) => `${name}: ${type}`)
  assert.deepEqual(types, ['many: number[]', 'n: string'])
  assert.throws(() => flow.setValues('s', 'a', { x: 1 }), {
    line: '“a” has no param x: its params are many, n.',
  })
  assert.deepEqual(flow.setValues('s', 'a', { n: '', many: [2] }).values, { many: [2] })
})
