import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { asks } from '#packages/asks'
import { events } from '#packages/events'
import { runs } from '#packages/runs'
import { openStore } from '#packages/store'
import { noWallOf } from './wall.ts'

const TITLE = 'Run commands without a wall?'

function scene(t: TestContext) {
  const store = openStore({ memory: true })
  const bus = events()
  const all = runs(store, bus)
  const questions = asks(store, bus, { runs: all })
  t.after(() => {
    bus.flush()
    store.close()
  })
  let changes = 0
  const wall = noWallOf({
    settings: store.settings,
    asks: questions,
    runs: all,
    now: () => 1000,
    name: (app) => (app === 'design' ? 'Design' : undefined),
    changed: () => {
      changes += 1
    },
  })
  const start = (app: string) =>
    all.start({ app, function: 'x', origin: 'chat', what: 'Drawing' }).id
  const steps = (run: string) => all.stepsOf(run).map(({ text, state }) => `${text} (${state})`)
  return { wall, questions, runs: all, start, steps, settings: store.settings, told: () => changes }
}

test('one question covers every command until it is answered', async (t) => {
  const { wall, questions, runs, start, steps, settings, told } = scene(t)
  const run = start('design')
  const first = wall.ask(run, 'design', 'win32')
  const second = wall.ask(start('lab'), 'lab', 'win32')
  const [ask, ...more] = questions.waiting()
  assert.deepEqual(more, [])
  assert.equal(
    ask?.sub,
    'This computer has no wall for commands yet. A command Design or any other workspace runs here can reach what you can: your files and the internet. Say yes once for this computer, or not now.',
  )
  assert.deepEqual(
    { app: ask.app, run: ask.run, onDevice: ask.onDevice },
    { app: 'design', run, onDevice: true },
  )
  assert.equal(runs.get(run)?.state, 'waiting')
  assert.deepEqual(steps(run), [`${TITLE} (waiting)`])

  questions.answer(ask.id, 'yes')
  assert.deepEqual(await Promise.all([first, second]), [true, true])
  assert.equal(runs.get(run)?.state, 'working')
  assert.deepEqual(steps(run), [`${TITLE} Run without a wall (done)`])
  assert.deepEqual(settings.get('wall', null), { none: 'ok', at: 1000 })

  assert.equal(await wall.ask(run, 'design', 'win32'), true)
  wall.forget()
  assert.deepEqual([wall.said(), told()], [undefined, 2])
})

test('a no keeps nothing, and the next command asks again', async (t) => {
  const { wall, questions, start, told } = scene(t)
  const run = start('code')
  for (const end of [
    (id: string) => questions.answer(id, 'not_now'),
    () => questions.cancelFor(run),
  ]) {
    const decision = wall.ask(run, 'code', 'win32')
    const [ask] = questions.waiting()
    assert.match(ask?.sub ?? '', /A command any workspace runs here/)
    end(ask?.id ?? '')
    assert.equal(await decision, false)
  }
  assert.deepEqual([wall.said(), told()], [undefined, 0])
})
