import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { type Caller, TessaryError } from '#packages/contracts'
import { relOf } from '../../state/paths.ts'
import { studio } from '../../state/studio.ts'
import { deleteProject } from '../runner/delete-project.ts'
import type { MakingAsk } from '../types/ask.ts'
import { listPrices, testSending, VEO, WAVES } from './test-sending.ts'

const PRESS: Caller = { origin: 'button', user: true }
const AGENT: Caller = { origin: 'chat', chat: 'c-1' }

test('an agent asks above the line, and a yes covers only the price that it showed', async (t) => {
  const { e, here, sends, router } = await testSending(t)
  e.models.ledger.setLine(0.5)
  const title = 'Spend $0.90 on a 6 s video?'
  const dearer = () => {
    listPrices(2)
    return 'yes'
  }
  const stopRun = () => {
    e.runs.stop(current()?.run ?? '')
    return undefined
  }
  const dropProject = () => {
    void deleteProject(current()?.project ?? '')
    return undefined
  }
  const current = () => studio().requests.find('status = ?', ['asking'])[0]
  for (const [why, answers, titles, status] of [
    ['no', ['no'], [title], 'canceled'],
    ['a Stop of its run', [stopRun], [title], 'canceled'],
    ['its project is deleted', [dropProject], [title], 'canceled'],
    ['yes', ['yes'], [title], 'queued'],
    ['dearer by then', [dearer, 'yes'], [title, 'Spend $1.80 on a 6 s video?'], 'queued'],
  ] as const) {
    const { sent, ...ended } = await sends(WAVES, AGENT, ...answers)
    const isQueued = status === 'queued'
    assert.deepEqual(
      { titles: ended.titles, status: sent?.request.status, job: typeof sent?.job === 'string' },
      { titles, status, job: isQueued },
      why,
    )
  }
  const latest = here(() => studio().requests.all("status = 'queued'").at(-1))
  assert.equal(latest?.estimate, 1.8)
  assert.deepEqual(
    router.requests.filter(({ route }) => route === 'POST /videos'),
    [],
  )
})

test('what is being made counts in the month, and who presses is refused only there', async (t) => {
  const { e, here, sends } = await testSending(t)
  e.models.ledger.setLimit('openrouter', 1)
  const first = await sends(WAVES, PRESS)
  assert.deepEqual([first.titles, first.sent?.request.status], [[], 'queued'])
  const [step] = e.runs.stepsOf(first.sent?.request.run ?? '')
  assert.match(step?.text ?? '', /\. That is 90% of the \$1\.00 left of your monthly spending on /)
  const { error } = await sends(WAVES, PRESS)
  assert.equal(error?.status, 402)
  assert.match(error?.message ?? '', /\$0\.10 is left once what is being made is paid/)
  assert.equal(
    here(() => studio().requests.count()),
    1,
  )
})

test('a press that is stopped while its price is worked out sends nothing', async (t) => {
  const { e, here, sends } = await testSending(t)
  const press = sends(WAVES, PRESS)
  while (e.runs.open().length === 0) await new Promise(setImmediate)
  for (const { id } of e.runs.open()) e.runs.stop(id)
  const { error } = await press
  assert.equal(error?.message, 'Stopped before it began.')
  assert.equal(
    here(() => studio().requests.count()),
    0,
  )
})

test('a press that is stopped while its project takes over a sound stands there as stopped', async (t) => {
  const { e, here, sends, folder } = await testSending(t)
  const path = join(folder, 'voice.wav')
  writeFileSync(path, 'a voice')
  const input = { kind: 'audio', name: 'voice.wav', bytes: 9, duration: 3, at: 1 } as const
  here(() => studio().inputs.put({ ...input, id: 'in-1', path: relOf(path) }))
  const attachments = [{ kind: 'file' as const, fileId: 'in-1' }]
  const press = sends({ part: 't-transcript', prompt: '', params: {}, attachments }, PRESS)
  while (here(() => studio().projects.count()) === 0) await new Promise(setImmediate)
  for (const { id } of e.runs.open()) e.runs.stop(id)
  const { sent, error } = await press
  assert.deepEqual([error, sent?.request.status, sent?.job], [undefined, 'canceled', null])
})

test('a new version stands beside the request that it remakes', async (t) => {
  const { sends } = await testSending(t)
  const first = (await sends(WAVES, PRESS)).sent?.request
  const other = (await sends(WAVES, PRESS)).sent?.request
  const again = { ...WAVES, versionOf: first?.id }
  const second = (await sends({ ...WAVES, project: first?.project }, PRESS)).sent?.request
  const version = (await sends(again, PRESS)).sent?.request
  assert.deepEqual([second?.seq, version?.seq, version?.head], [2, 1, first?.id])
  const { error } = await sends({ ...again, project: other?.project }, PRESS)
  assert.equal(error?.message, 'That request is in another project.')
})

test('Studio never picks one of two services that could both be paid', async (t) => {
  const { e, sends, addsRunware } = await testSending(t)
  addsRunware()
  const pressed = await sends(WAVES, PRESS)
  assert.equal(
    pressed.error?.message,
    'Veo 3.1 Fast runs on OpenRouter ($0.90) and on Runware ($0.90): pick one for this request.',
  )
  const agent = await sends(WAVES, AGENT, 'runware')
  assert.deepEqual(agent.titles, ['Make it through OpenRouter or Runware?'])
  const byName = await sends({ ...WAVES, via: 'openrouter' }, PRESS)
  assert.deepEqual(
    [agent, byName].map(({ sent }) => sent?.request.via),
    ['runware', 'openrouter'],
  )
  const stopRun = () => {
    for (const { id } of e.runs.open()) e.runs.stop(id)
    return undefined
  }
  for (const [answer, status, line] of [
    ['no', 409, 'You said not now. Nothing was made or charged.'],
    [stopRun, 499, 'Stopped before you answered.'],
  ] as const) {
    const { error } = await sends(WAVES, AGENT, answer)
    assert.deepEqual([error?.status, error?.message], [status, line])
  }
})

test('a service without the credit for it leaves it to the other, and the run says so', async (t) => {
  const { e, sends, addsRunware, router } = await testSending(t)
  addsRunware()
  router.account.used = 9.5
  const { sent, error } = await sends(WAVES, PRESS)
  assert.equal(error, undefined)
  const { via, run = '' } = sent?.request ?? {}
  const words = [
    'Making a video with Veo 3.1 Fast through Runware (paid, $0.90 for this), Studio’s pick',
    'OpenRouter can’t take it (not enough credit), so Runware does',
  ]
  assert.deepEqual([via, e.runs.stepsOf(run)[0]?.text], ['runware', words.join('. ')])
})

test('what can’t be sent says why, before anything is written', async (t) => {
  const { e, here, sends } = await testSending(t)
  const words = (more: Partial<MakingAsk>): MakingAsk => ({
    ...WAVES,
    part: 'i-words',
    params: {},
    ...more,
  })
  const seventeen = Array.from({ length: 17 }, () => ({ kind: 'item' as const, itemId: 'it-1' }))
  for (const [ask, status, message] of [
    [words({ part: 'zz' }), 400, 'There is no part called zz.'],
    [words({ attachments: seventeen }), 400, 'Attach at most 16 things.'],
    [
      words({ attachments: seventeen.slice(16) }),
      400,
      'An attached item isn’t in the Library any more.',
    ],
    [words({ prompt: ' ' }), 400, 'Write a prompt first'],
    [words({ part: 'v-photo' }), 400, 'Attach a photo first'],
    [words({ part: 'v-start-end' }), 400, 'Attach 2 photos first'],
    [words({ part: 'v-talk' }), 400, 'Attach a photo and a sound first'],
    [words({ part: 'v-references' }), 400, 'Attach a reference first'],
    [
      words({ by: { helper: 'codex' } }),
      400,
      'Codex can’t make pictures: Studio’s own models do this.',
    ],
    [words({ model: VEO }), 400, /^Veo 3.1 Fast makes video/],
    [words({ model: 'google/gemini-nano-banana-2.1' }), 403, /isn’t in your library/],
    [words({ model: 'Nobody 9' }), 400, /^No model called “Nobody 9”/],
    [words({ part: 's-effect' }), 403, 'None of your models can do a sound effect yet.'],
    [
      words({ part: 'i-cutout', by: { model: 'FLUX.2 Pro' } }),
      400,
      /^Studio can’t do a photo without its background with FLUX/,
    ],
  ] as const) {
    const { error } = await sends(ask, PRESS)
    assert.equal(error?.status, status, error?.message)
    if (typeof message === 'string') assert.equal(error?.message, message)
    else assert.match(error?.message ?? '', message)
  }
  const away = t.mock.method(e.store, 'needWork', () => {
    throw new TessaryError('The work folder is away')
  })
  assert.equal((await sends(WAVES, PRESS)).error?.message, 'The work folder is away')
  away.mock.restore()
  assert.equal(
    here(() => studio().projects.count()),
    0,
  )

  here(() => studio().prices.clear())
  const { error } = await sends(words({}), PRESS)
  assert.match(
    error?.message ?? '',
    /’s price can’t be worked out right now \(.+\), so it isn’t sent\.$/,
  )
})
