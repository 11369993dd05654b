import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import type { By } from '#packages/contracts'
import { platformWords } from '#packages/os'
import { Clock } from '#packages/store'
import { storage } from '../core/storage.ts'
import { offer, scratchHome } from '../fixtures/home.ts'
import type { Refusal, Worker } from './types.ts'

afterEach(() => Clock.use(null))

const SONNET = 'anthropic/claude-sonnet-5.5'
const PLANNED = 'claude-code/sonnet'
const LUNA = 'openai/gpt-5.6-luna'
const JEV = '~zizizeru/jev-latest'
const { computer } = platformWords()

const BOTH = { 'claude-code': 'ready', codex: 'ready' }
const CODEX = { 'claude-code': 'signed_out', codex: 'ready' }
const NEITHER = { 'claude-code': 'signed_out', codex: 'not_installed' }

const paid = (id: string, usd = 0.02) =>
  offer(id, { price: { usd, per: 'message' }, tokens: { in: 1e-6, out: 4e-6 } })

/** A home where OpenRouter runs the shipped models, Ollama one, and Codex’s plan one. */
function connectedHome() {
  const home = scratchHome()
  home.connect('openrouter', [
    paid(SONNET),
    paid(LUNA),
    paid('anthropic/claude-haiku-5.5'),
    offer(JEV, { section: 'decision', price: { usd: 0.0005, per: 'question' } }),
    offer('google/veo-3.1-fast', { section: 'video' }),
  ])
  home.connect('ollama', [offer('qwen3:latest')])
  home.connect('codex', [offer('gpt-6-luna', { same: 'openai/gpt-6-luna' })])
  return home
}

const idOf = (answer: Worker | Refusal) => ('refused' in answer ? answer.refused : answer.id)

test('the shipped rule gives each role its worker', () => {
  for (const [role, helpers, expected] of [
    ['design/pages', BOTH, 'claude-code/opus'],
    ['design/pages', CODEX, 'codex/gpt-6.1-terra'],
    ['design/pages', {}, `@openrouter/${SONNET}`],
    [
      'design/pages',
      NEITHER,
      `Claude Code and Codex aren’t ready on this ${computer}, and no model is picked for Design.`,
    ],
    ['code/changes', BOTH, 'claude-code/opus'],
    [
      'code/changes',
      NEITHER,
      `No coding helper is ready on this ${computer}: Claude Code is signed out, Codex is not set up.`,
    ],
    ['code/changes', {}, 'No coding helper is set up.'],
    ['lab/experiments', BOTH, `@openrouter/${SONNET}`],
    ['settings/theme', BOTH, `@openrouter/${SONNET}`],
    ['chat/agent', BOTH, `@openrouter/${LUNA}`],
    ['inbox/agent', BOTH, `@openrouter/${LUNA}`],
    ['*/judge', BOTH, `@openrouter/${JEV}`],
    ['studio/sound', BOTH, 'auto'],
    ['threed/models', BOTH, 'threed/quick'],
    ['chat/singing', BOTH, 'chat has no work called singing.'],
  ] as const) {
    const [app = '', name = ''] = role.split('/')
    assert.equal(idOf(connectedHome().who(helpers)(app, name)), expected, role)
  }
  assert.equal(
    (connectedHome().who(NEITHER)('design', 'pages') as Refusal).fix,
    'Set up Claude Code or Codex in Settings › Accounts, or pick a model for Design (Built-in, or in Settings › Models › Defaults).',
  )
})

test('without OpenRouter the product’s own judgement is refused, not moved', () => {
  const who = scratchHome().who(BOTH)
  for (const [role, what] of [
    ['judge', 'judge'],
    ['quick', 'quick model'],
  ] as const) {
    assert.deepEqual(who('*', role), {
      refused: `No ${what}: connect OpenRouter. The Tessary’s own judgement runs through it.`,
      fix: 'Connect OpenRouter in Settings › Accounts.',
    })
  }
  assert.equal(idOf(who('chat', 'agent')), 'Nothing runs GPT-5.6 Luna now.')
})

test('with OpenRouter, the missing model is named', () => {
  const home = scratchHome()
  home.connect('openrouter', [paid(SONNET)])
  const who = home.who()
  assert.deepEqual(who('*', 'quick'), {
    refused: 'Nothing runs Claude Haiku 5.5 now.',
    fix: 'Add it from OpenRouter in Models › Add a model, or name another from models.find.',
  })
  home.library.remove(JEV)
  assert.equal(idOf(who('*', 'judge')), 'Jev isn’t in your library.')
})

test('whom the call names does the work, or is refused with what to do', () => {
  const home = connectedHome()
  const who = home.who(CODEX)
  const cases: [role: string, by: By, answer: string][] = [
    ['design/pages', { helper: 'codex' }, 'codex/gpt-6.1-terra'],
    ['design/pages', { helper: 'Codex', model: 'GPT-6 Luna' }, 'codex/gpt-6-luna'],
    [
      'design/pages',
      { model: 'codex/luna' },
      'Codex has no model called “luna”. It runs GPT-6 Luna, GPT-6.1 Terra.',
    ],
    ['design/pages', { model: 'openai/gpt-6-luna' }, 'codex/gpt-6-luna'],
    ['design/pages', { helper: 'claude' }, `Claude Code is on this ${computer} but signed out.`],
    ['design/pages', { helper: 'builtin' }, `@openrouter/${SONNET}`],
    [
      'design/pages',
      { helper: 'siri' },
      'There is no helper called “siri”. The Tessary drives Claude Code (claude-code) and Codex (codex).',
    ],
    [
      'code/changes',
      { helper: 'builtin' },
      'Code works only through a coding helper (Claude Code or Codex), not a model of yours.',
    ],
    ['code/changes', { model: 'gpt-6-luna' }, 'codex/gpt-6-luna'],
    ['code/changes', { model: '@codex/gpt-6.1-terra' }, 'codex/gpt-6.1-terra'],
    [
      'chat/agent',
      { helper: 'codex' },
      'Chat can’t hand its work to Codex: only text models do it.',
    ],
    [
      '*/writer',
      { helper: 'codex' },
      'writing can’t hand its work to Codex: only text models do it.',
    ],
    [
      'studio/image',
      { helper: 'codex' },
      'Studio can’t hand its work to Codex: Studio’s own image models do it.',
    ],
    ['threed/models', { model: 'Best' }, 'threed/best'],
    ['threed/models', { model: 'meshy/meshy-6' }, 'threed/best'],
    [
      'threed/models',
      { helper: 'codex' },
      '3D can’t hand its work to Codex: its own 3D models do it.',
    ],
    [
      'threed/models',
      { model: 'huge' },
      '3D has no pick called “huge”. It makes models as Quick, Good or Best.',
    ],
  ]
  for (const [role, by, answer] of cases) {
    const [app = '', name = ''] = role.split('/')
    assert.equal(idOf(who(app, name, by)), answer, `${role} ${JSON.stringify(by)}`)
  }
  const onPlan = who.must('design', 'pages', { model: 'openai/gpt-6-luna' })
  assert.equal(
    onPlan.line,
    'Drawing with Codex (GPT-6 Luna) on your plan. GPT-6 Luna is on your OpenAI plan through Codex, so it works there',
  )
})

test('a worker carries its price, its effort and what it fell back from', () => {
  const who = connectedHome().who(CODEX)
  const { line, ...worker } = who.must('chat', 'agent', { effort: 'max' })
  assert.deepEqual(worker, {
    kind: 'builtin',
    id: `@openrouter/${LUNA}`,
    model: LUNA,
    name: 'GPT-5.6 Luna',
    logo: 'openai',
    provider: 'OpenRouter',
    providerId: 'openrouter',
    tier: 'paid',
    priceWords: 'less than $0.01 a message',
    estimate: 2667 * 1e-6 + 533 * 4e-6,
    effort: 'max',
    by: 'default',
  })
  assert.equal(
    line,
    'Answering with GPT-5.6 Luna through OpenRouter (paid, less than $0.01 a message)',
  )

  const codex = who.must('design', 'pages', { effort: 'high' })
  assert.deepEqual(
    { fellBack: codex.fellBack, by: codex.by, estimate: codex.estimate },
    { fellBack: 'Claude Code isn’t ready', by: 'default', estimate: 0 },
  )
  assert.equal(
    codex.line,
    'Drawing with Codex (GPT-6.1 Terra) on your plan. Claude Code isn’t ready. GPT-6.1 Terra through Codex doesn’t take a thinking setting, so it works as usual',
  )
  assert.equal(who.must('threed', 'models').priceWords, 'about $0.06 a model')
})

test('the person’s default comes before the shipped rule and is never passed over', () => {
  const home = connectedHome()
  const who = home.who(CODEX)
  const set = (app: string, role: string, by: By) => idOf(who.setDefault(app, role, by) as Worker)

  assert.equal(
    set('design', 'pages', { model: 'Claude Sonnet 5.5', effort: 'low' }),
    `@openrouter/${SONNET}`,
  )
  const worker = who.must('design', 'pages')
  assert.deepEqual(
    { id: worker.id, by: worker.by, effort: worker.effort },
    { id: `@openrouter/${SONNET}`, by: 'set', effort: 'low' },
  )
  assert.equal(who.must('design', 'pages', { effort: 'high' }).effort, 'high')
  assert.equal(who.runFor('design', 'pages'), `@openrouter/${SONNET}`)

  home.disconnect('openrouter')
  assert.deepEqual(who('design', 'pages'), {
    refused:
      'Your default for Design, Claude Sonnet 5.5, can’t run now. Nothing runs Claude Sonnet 5.5 now.',
    fix: 'Connect OpenRouter in Settings › Accounts, or name another from models.find. Or pick another in Settings › Models › Defaults.',
  })

  assert.equal(who.setDefault('design', 'pages', {}), undefined)
  assert.equal(who.must('design', 'pages').id, 'codex/gpt-6.1-terra')
  assert.equal(set('design', 'pages', { helper: 'codex' }), 'codex/gpt-6.1-terra')
  assert.equal(who.must('design', 'pages').by, 'set')
  assert.equal(who.runFor('design', 'pages'), undefined, 'a helper’s model is its own')

  assert.equal(set('inbox', 'agent', { model: SONNET }), 'inbox has no work called agent.')
  assert.equal(set('threed', 'models', { model: 'good' }), 'threed/good')
  assert.deepEqual(
    {
      by: who.must('threed', 'models').by,
      id: who.must('threed', 'models', { helper: 'builtin' }).id,
    },
    { by: 'set', id: 'threed/quick' },
  )
  assert.deepEqual(
    who.defaults('threed').map(({ role, set }) => [role, set]),
    [
      ['models', { model: 'good' }],
      ...['agent', 'writer', 'automations', 'quick', 'judge'].map((role) => [role, null]),
    ],
  )
  who.clear()
  assert.equal(who.must('threed', 'models').id, 'threed/quick')
})

test('a default that was answered as on a plan stays on it', () => {
  const home = connectedHome()
  const who = home.who(BOTH)
  assert.equal(idOf(who.setDefault('design', 'pages', { model: SONNET }) as Worker), PLANNED)
  assert.equal(who.must('design', 'pages').id, PLANNED)
  assert.equal(
    idOf(home.who(NEITHER)('design', 'pages')),
    `Your default for Design, Claude Code, can’t run now. Claude Code is on this ${computer} but signed out.`,
  )
})

test('a default that somebody mistyped is passed over', () => {
  const home = connectedHome()
  const by = { model: ['x'] } as never
  const row = { id: '*/writer', app: '*', role: 'writer', by, at: 7 }
  home.store.open(storage).index.models_defaults.put(row)
  assert.equal(home.who().must('*', 'writer').by, 'default')
  assert.match(home.log.join(), /^models: passed over “\*\/writer” in defaults\.json: by\.model: /)
})

test('a default kept without its provider gets it once only one can be meant', async () => {
  const home = connectedHome()
  const notes: string[] = []
  const files = home.store.open(storage).files.own()
  home.store.open(storage).index.models_defaults.put({
    id: '*/writer',
    app: '*',
    role: 'writer',
    by: { model: SONNET },
    at: 7,
  })
  const who = home.who({}, notes)
  const second = home.connect('anthropic', [offer('x', { same: SONNET })])
  assert.match(
    idOf(who('*', 'writer')),
    /^Your default for Writing, Claude Sonnet 5.5, can’t run now. Say which provider: /,
  )
  second.conn.state = 'off'
  assert.equal(who.modelFor('writer'), `@openrouter/${SONNET}`)
  assert.equal(who.must('*', 'writer').by, 'set')
  assert.deepEqual(notes, ['Writing’s pick kept as Claude Sonnet 5.5 through OpenRouter'])
  await null
  assert.deepEqual(files.readJson('defaults.json'), [
    { id: '*/writer', app: '*', role: 'writer', by: { model: `@openrouter/${SONNET}` }, at: 7 },
  ])
  assert.deepEqual(who.asRun({ model: 'codex/gpt-6-luna' }, 'A chat'), {
    model: 'codex/gpt-6-luna',
  })
})

test('declared agents decide whether helpers do the work, anew at each call', () => {
  const who = connectedHome().who(BOTH)
  const agent = (runners: ('builtin' | 'helper')[], role = 'experiments', owner = 'lab') => {
    who.declare([{ name: 'finder', owner, role, runners }])
    return who.roleOf(owner, role)
  }
  assert.equal(agent(['helper', 'builtin'])?.prefers, 'helper')
  assert.equal(who.must('lab', 'experiments').kind, 'helper')
  assert.deepEqual(agent(['builtin'])?.helpers, [])
  assert.equal(agent(['builtin', 'helper'])?.prefers, 'builtin')
  assert.deepEqual(agent(['builtin'], 'agent', 'inbox')?.agents, ['finder'])
  assert.equal(who.roleOf('lab', 'experiments')?.agents, undefined)
})

/** A run that tells what is noted on it. */
function toldRun() {
  const told: unknown[] = []
  const run = {
    step: (text: string, more: unknown) => {
      told.push(text, more)
      return { id: 's', done: () => void told.push('done'), failed() {}, waiting() {} }
    },
    plan: () => void told.push('plan'),
    provider: (...said: unknown[]) => void told.push(...said),
  }
  return { run, told }
}

test('work begins with its worker’s line on the run', async () => {
  const who = connectedHome().who(BOTH)
  const { run, told } = toldRun()
  const worker = await who.start({ run }, { app: 'code', role: 'changes' })
  assert.equal(worker.id, 'claude-code/opus')
  assert.deepEqual(told.splice(0), [
    'Changing the code with Claude Code (Opus 5.5) on your plan',
    { logo: 'claude-code' },
    'done',
    'plan',
    'Claude Code',
    { id: 'claude-code/opus', name: 'Opus 5.5 through Claude Code', logo: 'claude-code' },
  ])
  const settled = who.must('design', 'pages', { model: `@openrouter/${SONNET}` })
  assert.equal(await who.start({ run }, { app: 'design', role: 'pages' }, settled), settled)
})

test('work that nobody can do or the month can’t pay begins nothing', async () => {
  const home = connectedHome()
  const who = home.who(BOTH)
  home.ledger.setLimit('openrouter', 0.05)
  const { run, told } = toldRun()
  const pages = { app: 'design', role: 'pages' }
  const paid = { model: `@openrouter/${SONNET}` }
  await assert.rejects(who.start({ run }, pages, { helper: 'siri' }), {
    status: 400,
    fix: 'Leave by out for the default.',
  })
  await assert.rejects(who.start({ run }, pages, paid, { times: 2 }), {
    status: 402,
    message: /^This would go over your monthly spending on OpenRouter of \$0\.05 /,
  })
  assert.deepEqual(told, [])
  await who.start({ run }, pages, paid)

  // A job whose price can’t be told is refused once the limit is reached.
  home.ran('OpenRouter', SONNET, 0.05)
  const extension = who.start({ run }, { app: 'apps', role: 'extensions' }, paid)
  await assert.rejects(extension, { status: 402 })
  await who.start({ run }, pages)
})

test('helpers and providers are looked at together, once a minute', async () => {
  let now = 1_000_000
  Clock.use({ now: () => now })
  const home = scratchHome()
  const states: Record<string, string> = { codex: 'signed_out' }
  const who = home.who(states)
  const looks = () => home.looks.splice(0).sort().join()

  states.codex = 'ready'
  assert.equal(who.helperState('codex'), 'signed_out')
  await Promise.all([who.refresh(), who.refresh(true)])
  assert.deepEqual([looks(), who.helperState('codex')], ['codex,providers', 'ready'])
  now += 59_999
  await who.refresh()
  assert.equal(looks(), '')
  await who.refresh(true)
  now += 60_000
  await who.refresh()
  assert.equal(looks(), 'codex,codex,providers,providers')

  const storedStates = () => home.store.open(storage).state.get('helpers', {})
  assert.deepEqual(storedStates(), { codex: 'ready' })
  states.codex = 'not_installed'
  const last = who.refresh(true)
  who.stop()
  await last
  assert.deepEqual(
    storedStates(),
    { codex: 'ready' },
    'a look that ends after the stop keeps nothing',
  )
})
