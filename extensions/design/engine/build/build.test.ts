import assert from 'node:assert/strict'
import { mkdirSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { type FunctionResult, TessaryError } from '#packages/contracts'
import { shownPath } from '#packages/os'
import { assetPath } from '#packages/store'
import { makeDesign } from '../life/layout.ts'
import { design } from '../store/design.ts'
import { dirOf, root } from '../store/folders.ts'
import { hooks } from '../store/hooks.ts'
import { testDesign } from '../test-design.ts'
import { writeIn } from '../test-folder.ts'
import type { BuildPick } from '../types/project.ts'
import { buildNow, sayToBuild, stopBuild } from './build-now.ts'
import { buildThis } from './build-this.ts'
import { callAsDesign } from './call-code.ts'
import { buildIn } from './last-place.ts'
import { lookFirst } from './look-first.ts'
import { watchCode } from './watch-code.ts'

interface Asked {
  name: string
  input: Record<string, unknown>
}

/** A design “Shop”, and a Code app that plays along with one project of the person’s, “Site”. */
async function shop(t: TestContext) {
  const { e, here, add, home } = await testDesign(t)
  const react = 'node_modules/react/package.json'
  writeIn(here(root), react, readFileSync(assetPath(react)))
  const project = here(() => makeDesign({ name: 'Shop', targets: ['desktop', 'mobile'] }))
  const dir = here(() => dirOf(project))

  const asked: Asked[] = []
  const site = join(home, 'site')
  mkdirSync(site)
  const session = { state: 'working', said: '' }
  const answers: Record<string, (input: Record<string, unknown>) => FunctionResult> = {
    'code.project': ({ action, project: id, folder, name }) => {
      if (action === 'list') {
        const own = { project: 'shop', name: 'Shop', path: dir }
        return { data: [{ project: 'site', name: 'Site', path: site }, own] }
      }
      if (action === 'new') return { data: { id: name, name } }
      if (id === 'gone') throw new TessaryError('No such project.')
      if (folder === dir) return { data: { id: 'shop', name: 'Shop' } }
      const picks = { dirs: ['~/notes'] }
      return { data: { id: 'site', name: 'Site', path: site, picks } }
    },
    'code.change': ({ look }) => {
      const id = look ? 'look-1' : 'work-1'
      return { task: `t-${id}`, open: `#/code/${id}`, data: { session: id } }
    },
    'code.session': ({ thread }) => ({ data: { ...session, view: thread && 'the thread' } }),
    'code.send_message': () => ({}),
  }
  for (const name of Object.keys(answers)) {
    add(name, (input) => {
      asked.push({ name, input })
      return answers[name]?.(input)
    })
  }
  return {
    e,
    here,
    home,
    dir,
    site,
    project,
    answers,
    session,
    asked: (name: string) => asked.filter((one) => one.name === name).map(({ input }) => input),
    build: () => here(() => design().projects.get(project.id))?.build,
    look: (pick: BuildPick = {}) => here(() => lookFirst(project, pick, undefined, callAsDesign)),
    /** Has the looking session end so; answers once the build has settled. */
    async ends(state: string, said = '') {
      Object.assign(session, { state, said })
      await here(() => buildNow(project))
    },
  }
}

test('a design is built in the place named, with what the person picked there', async (t) => {
  const code = await shop(t)
  const lines: unknown[] = []
  const { threadLine } = hooks
  hooks.threadLine = (_, ...line) => void lines.push(line)
  t.after(() => {
    hooks.threadLine = threadLine
  })
  const build = (pick: BuildPick) =>
    code.here(() => buildThis(code.project, pick, { helper: 'codex' }, callAsDesign))

  const inSite = await build({ in: 'site', targets: ['mobile'] })
  assert.equal(inSite.summary, 'Code is building it in Site, reading Shop')
  const [sent] = code.asked('code.change')
  assert.deepEqual(
    { project: sent?.project, picks: sent?.picks, by: sent?.by },
    {
      project: 'site',
      picks: { dirs: [join(homedir(), 'notes'), code.dir] },
      by: { helper: 'codex' },
    },
  )
  assert.match(String(sent?.request), /^Build “Shop” from its design\./)
  assert.deepEqual(lines, [['Sent to Code: Build this · Mobile · Open in Code', '#/code/work-1']])
  assert.equal(
    code.here(() => buildIn(code.project)),
    'site',
  )

  await assert.rejects(build({ in: 'gone' }), { status: 409 })
  code.answers['code.change'] = () => {
    throw new TessaryError('Codex isn’t signed in.', { fix: 'Sign in.' })
  }
  const refused = await build({})
  assert.deepEqual(
    { state: refused.state, summary: refused.summary, fix: refused.error?.fix },
    { state: 'failed', summary: 'Codex isn’t signed in.', fix: 'Sign in.' },
  )
  assert.equal(
    code.here(() => buildIn(code.project)),
    'here',
  )
  assert.equal(code.build(), undefined)
})

test('Code looks first, and is told where it could go', async (t) => {
  const code = await shop(t)
  const first = await code.look({ words: 'Use our API.' })
  assert.equal(
    first.summary,
    'Code is looking where to build it, from Shop: it asks you before it builds',
  )
  const [sent] = code.asked('code.change')
  const request = String(sent?.request)
  assert.equal(sent?.look, true)
  assert.ok(request.includes(`\n\nMy Code projects: Site (${shownPath(code.site)}).\n\nDecide two`))
  assert.ok(request.includes("\nBuild in: <the folder's whole path>\n\n---\n\nBuild “Shop”"))
  assert.ok(request.endsWith('What I want: Use our API.'))

  await code.here(() => buildThis(code.project, { in: 'site' }, undefined, callAsDesign))
  await code.look()
  const again = String(code.asked('code.change').at(-1)?.request)
  assert.ok(again.includes('\n\nLast time it was built in Site: offer that first.\n\n'))
})

for (const [why, said, place, lead] of [
  [
    'marks and a full stop aren’t part of a path',
    'A new app.\n\nBuild in: `~/no such folder/shop`.',
    { action: 'new', name: 'shop', parent: join(homedir(), 'no such folder') },
    'Build it in ~/no such folder/shop, as we agreed:\nA new app.\n\n',
  ],
  [
    'a folder that is there is opened',
    'build in: SITE',
    { action: 'add', folder: 'SITE' },
    'Build it in SITE, as we agreed.\n\n',
  ],
  [
    'the design’s own folder is “here”',
    'As it is.\nBuild in: DESIGN',
    { action: 'add', folder: 'DESIGN' },
    'Build it in the design itself, as we agreed:\nAs it is.\n\n',
  ],
] as const) {
  test(`after a look it is built where Code said: ${why}`, async (t) => {
    const code = await shop(t)
    const real = (text: string) => text.replace('SITE', code.site).replace('DESIGN', code.dir)
    await code.look({ targets: ['mobile'] })
    // Two windows look at once.
    await Promise.all([code.ends('done', real(said)), code.ends('done', real(said))])
    assert.equal(code.asked('code.change').length, 2)
    const placed = code.asked('code.project').map((input) => JSON.stringify(input))
    assert.ok(placed.includes(real(JSON.stringify(place))), placed.join())
    const { state, session, line } = code.build() ?? {}
    assert.deepEqual(
      { state, session, line },
      { state: 'building', session: 'work-1', line: undefined },
    )
    const request = String(code.asked('code.change').at(-1)?.request)
    assert.ok(request.startsWith(real(lead)), request.slice(0, 200))
  })
}

test('a look whose session was removed from Code has failed, and a Stop ends what nobody is at', async (t) => {
  const code = await shop(t)
  const line = 'Its session was removed from Code.'
  const session = code.answers['code.session']
  const removed = () => {
    throw new TessaryError('There is no such session.', { status: 404 })
  }
  await code.look()
  code.answers['code.session'] = () => {
    throw new TessaryError('Code is starting.', { status: 503 })
  }
  assert.equal((await code.here(() => buildNow(code.project)))?.state, 'looking')
  code.answers['code.session'] = removed
  assert.partialDeepStrictEqual(await code.here(() => buildNow(code.project)), {
    state: 'failed',
    line,
  })
  assert.equal(code.build()?.open, undefined)

  if (session) code.answers['code.session'] = session
  await code.look()
  await code.here(() => stopBuild(code.project))
  assert.equal(code.build()?.state, 'looking', 'its end comes from Code')
  code.answers['code.session'] = removed
  await code.here(() => stopBuild(code.project))
  assert.equal(code.build()?.state, 'stopped')
})

for (const [state, said, build, line] of [
  ['failed', '', 'failed', 'Code couldn’t finish looking.'],
  ['stopped', '', 'stopped', 'Stopped before it built anything.'],
  ['done', 'Build in: ~', 'failed', 'That is your whole drive, or your home.'],
  ['done', 'Build in: ~shop', 'failed', 'Code couldn’t open that place.'],
  ['done', 'Build in: ~/shop\nShall I?', 'looking', undefined],
  ['waiting', 'Build in: ~/shop', 'looking', undefined],
] as const) {
  test(`a look that is ${state} with “${said}” leaves the build ${build}`, async (t) => {
    const code = await shop(t)
    await code.look()
    await code.ends(state, said)
    const currentBuild = code.build()
    assert.deepEqual(
      { state: currentBuild?.state, line: currentBuild?.line },
      { state: build, line },
    )
    assert.equal(code.asked('code.change').length, 1)
  })
}

for (const [asked, calls] of [
  ['code.project', 1],
  ['code.change', 2],
] as const) {
  test(`a build that is stopped while Code is asked for ${asked} doesn’t go on`, async (t) => {
    const code = await shop(t)
    await code.look()
    code.e.tasks.add({ id: 't-work-1', app: 'code', title: 'Building', open: '' })
    const answer = code.answers[asked]
    code.answers[asked] = (input) => {
      void code.here(() => stopBuild(code.project))
      return answer?.(input) ?? {}
    }
    await code.ends('done', `Build in: ${code.site}`)
    const { state, line } = code.build() ?? {}
    assert.deepEqual(
      { state, line },
      { state: 'stopped', line: 'Stopped before it built anything.' },
    )
    assert.equal(code.asked('code.change').length, calls)
    const isStopped = code.e.tasks.get('t-work-1')?.state === 'stopped'
    assert.equal(isStopped, asked === 'code.change')
  })
}

test('the end of a look is heard of while nobody looks at the build', async (t) => {
  const code = await shop(t)
  t.after(code.here(() => watchCode(code.e)))
  await code.look()
  Object.assign(code.session, { state: 'done', said: `Build in: ${code.site}` })
  code.e.events.emit({ kind: 'app', app: 'code', what: 'session', id: 'look-1' })
  code.e.events.flush()
  for (let tries = 0; tries < 1000 && !code.build()?.session; tries++) await setTimeout(5)
  assert.equal(code.build()?.name, 'Site')
})

test('the person follows the build, talks to it and stops it', async (t) => {
  const code = await shop(t)
  const { here, project } = code
  assert.equal(await here(() => buildNow(project)), undefined)
  await assert.rejects(
    here(() => sayToBuild(project, 'Faster')),
    { status: 409, message: 'Nothing is being built from this design.' },
  )
  await code.look()
  assert.deepEqual(await here(() => buildNow(project)), {
    state: 'looking',
    where: 'Shop',
    open: '#/code/look-1',
    session: 'look-1',
    view: 'the thread',
  })
  await here(() => sayToBuild(project, 'Here'))
  assert.deepEqual(code.asked('code.send_message'), [{ session: 'look-1', text: 'Here' }])
  code.answers['code.send_message'] = (): FunctionResult => ({ state: 'failed', summary: 'Gone.' })
  await assert.rejects(
    here(() => sayToBuild(project, 'Here')),
    { status: 409, message: 'Gone.' },
  )

  code.e.tasks.add({ id: 't-look-1', app: 'code', title: 'Looking', open: '' })
  await here(() => stopBuild(project))
  assert.equal(code.e.tasks.get('t-look-1')?.state, 'stopped')
})
