import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { NewEntry } from '#packages/sessions'
import { makeDesign } from '../life/layout.ts'
import { design } from '../store/design.ts'
import { patch } from '../store/projects.ts'
import { testDesign } from '../test-design.ts'
import { DOESNT_FIT, THE_REQUEST, THREAD } from '../texts.ts'
import type { VersionRow } from '../types/rows.ts'
import type { Given, ThreadTurn } from '../types/thread.ts'
import { threadPicture } from './given-of.ts'
import { youFromMessage } from './said-in.ts'
import { forgetSessions, threadStopped } from './sessions.ts'
import { inDesign, stepOf } from './step-of.ts'
import { threadOf } from './thread.ts'

const given: Given = {
  request: 'Bigger type',
  screens: ['Home'],
  more: 0,
  colours: 3,
  components: [],
  for: [],
  comments: [],
  pictures: [],
  may: 'may change anything',
}

const record = (name: string, args: object, at: number, more: object = {}) => ({
  kind: 'system',
  text: name,
  at,
  call: { id: 't1', name, args },
  ...more,
})
const end = (tone: string, at: number) => record(THREAD.end, { tone, line: 'Tiny · 4 s' }, at)
const begins = (at: number, more: object = {}) => record(THREAD.given, { given }, at, more)
const userEntry = (text: string, at: number) => ({ kind: 'user', text, at })

/** One draw that was sent back, as the drawer’s loop and Design write it. */
const DRAW = [
  begins(1000),
  userEntry(`What…\n\n${THE_REQUEST}Bigger type`, 1001),
  {
    kind: 'call',
    at: 2000,
    call: { id: 'c1', name: 'edit_file', args: { path: 'src/tokens.css' } },
  },
  { kind: 'result', at: 4000, result: 'ok', call: { id: 'c1', name: 'edit_file', args: {} } },
  { kind: 'call', at: 4000, call: { id: 'c2', name: 'call', args: { name: 'design.build' } } },
  { kind: 'result', at: 4000, result: 'Not run: …', call: { id: 'c2', name: 'call', args: {} } },
  { kind: 'assistant', text: ' Done. ', at: 5000 },
  record(THREAD.check, { ok: false, problems: ['one'], back: true }, 5000),
  userEntry(`${DOESNT_FIT} Fix these`, 5001),
  { kind: 'assistant', text: 'Fixed it.', at: 6000 },
  record(THREAD.check, { ok: true, line: 'Draws on Desktop', fixed: ['one'] }, 6000),
  end('done', 6001),
]

/** What a thread shows of these entries and versions, an item a line. */
async function shown(
  t: Parameters<typeof testDesign>[0],
  entries: object[],
  versions: Partial<VersionRow>[] = [],
) {
  const { here, e } = await testDesign(t)
  return here(() => {
    const project = makeDesign({ name: 'Shop' })
    e.sessions.open(project.id, { app: 'design', kind: 'design' })
    for (const entry of entries) {
      e.sessions.add({ session: project.id, ...entry } as NewEntry)
      // As the window does while a draw goes on.
      threadOf(project)
    }
    versions.forEach((row, i) => {
      const n = i + 1
      const version = { id: `${project.id}/v${n}`, project: project.id, n, by: 'builtin', who: 'x' }
      design().history.put({ ...version, line: `v${n}`, at: 0, ...row } as VersionRow)
    })
    const { items } = threadOf(patch(project.id, { version: versions.length }))
    return items
  })
}

test('a draw’s entries fold into one turn with its version', async (t) => {
  const items = await shown(t, DRAW, [{ at: 6500 }, { at: 200_000 }])
  assert.deepEqual(
    items.map(({ kind }) => kind),
    ['turn', 'version'],
  )
  const { you, steps, said, check, end, version, state } = items[0] as ThreadTurn
  assert.deepEqual(
    { text: you.text, said, line: steps?.line, state, version, end: end?.line },
    {
      text: 'Bigger type',
      said: ['Done.', 'Fixed it.'],
      state: 'done',
      line: '2 steps · Changed the colours · Used call · 2 s',
      version: { n: 1, line: 'v1', now: false },
      end: 'Tiny · 4 s',
    },
  )
  assert.equal(steps?.list[1]?.state, 'failed')
  assert.deepEqual(check?.fixed, { line: 'Fixed 1 problem', problems: ['one'] })
})

for (const [why, entries, versions, lines] of [
  [
    'a draw that never ended was cut',
    [begins(1000)],
    [],
    ['turn stopped It ended before it finished: the design stays as it was.'],
  ],
  [
    'a version long after its turn stands alone',
    DRAW,
    [{ at: 156_100 }],
    ['turn done', 'version 1'],
  ],
  [
    'no version shows before an older one',
    [],
    [{ at: 9000 }, { at: 8000 }],
    ['version 1', 'version 2'],
  ],
  [
    'a plain message begins a turn, and quiet lines stand between',
    [userEntry('Hello', 1), record(THREAD.line, { open: '#/code/1' }, 2, { text: 'Went to Code' })],
    [],
    ['turn done', 'line Went to Code'],
  ],
] as const) {
  test(why, async (t) => {
    const items = await shown(t, [...entries], [...versions])
    const words = items.map((item) => {
      if (item.kind === 'version') return `version ${item.n}`
      if (item.kind === 'line') return `line ${item.text}`
      const problem = item.state === 'stopped' ? ` ${item.end?.line}` : ''
      return `turn ${item.state}${problem}`
    })
    assert.deepEqual(words, lines)
  })
}

test('a set of options is one turn with a tab for each', async (t) => {
  const set = record(THREAD.options, { given, set: 's', of: 3 }, 1000)
  const picked = { at: 5000, line: 'Picked option 2: Bolder' }
  const [turn] = await shown(t, [set], [picked])
  assert.deepEqual(
    (turn as ThreadTurn).options?.map(({ k, picked, waiting }) => ({ k, picked, waiting })),
    [1, 2, 3].map((k) => ({ k, picked: k === 2, waiting: false })),
  )
})

test('a cut draw gets its end, and a deleted design leaves no session', async (t) => {
  const { here, e } = await testDesign(t)
  here(() => {
    const project = makeDesign({ name: 'Shop' })
    const cut = { turn: 't1', started: 1000, who: 'Tiny' }
    assert.equal(threadStopped(project, cut), undefined)
    e.sessions.open(project.id, { app: 'design', kind: 'design' })
    e.sessions.open(`${project.id}~s-1`, { app: 'design', kind: 'design' })
    e.sessions.add({ session: project.id, ...begins(61_000) } as NewEntry)
    assert.equal(threadStopped(project, cut), 'Stopped · the Tessary restarted · 1 min')
    const options = record(THREAD.options, { given, set: 's', of: 1 }, 62_000)
    e.sessions.add({ session: project.id, ...options } as NewEntry)
    e.sessions.add({ session: `${project.id}~s-1`, ...begins(62_000) } as NewEntry)
    const states = threadOf(project).items.map((item) => (item as ThreadTurn).state)
    assert.deepEqual(states, ['stopped', 'stopped'])
    forgetSessions(project.id)
    assert.equal(e.sessions.get(`${project.id}~s-1`), undefined)
  })
})

test('only a picture that the thread keeps is found by its key', async (t) => {
  const { here, e } = await testDesign(t)
  here(() => {
    const { id } = makeDesign({ name: 'Shop' })
    const images = [import.meta.filename]
    e.sessions.add({ session: id, ...begins(1, { images }) } as NewEntry)
    assert.equal(threadPicture(id, 'thread.test.ts'), import.meta.filename)
    for (const key of ['fold.ts', '../thread/thread.test.ts']) {
      assert.equal(threadPicture(id, key), undefined)
    }
  })
})

test('the request and the comments are read back from a message', () => {
  const comments = '1. “Bigger” (on Order form)\n2. “Why?”'
  assert.deepEqual(youFromMessage(`Do:\n${comments}\n\n${THE_REQUEST}Mend these `), {
    text: 'Mend these',
    comments: [
      { n: 1, text: 'Bigger', near: 'Order form' },
      { n: 2, text: 'Why?' },
    ],
  })
})

const SHOP = '/home/ada/Design/Shop'
for (const [path, inside] of [
  ['/cache/options/o-1/src/screens/Home.tsx', 'src/screens/Home.tsx'],
  ['./src/tokens.css', 'src/tokens.css'],
  [`${SHOP}/refs/a.png`, 'refs/a.png'],
  ['/etc/hosts', 'hosts'],
] as const) {
  test(`${path} is ${inside} in the design`, () => assert.equal(inDesign(path, SHOP), inside))
}

const screens = [{ id: 'home', name: 'Start', file: 'src/screens/Home.tsx', states: [] }]
for (const [name, args, words] of [
  ['Read', { file_path: `${SHOP}/src/screens/Home.css` }, 'Looked at Start'],
  ['Write', { file_path: 'src/components/TabBar.phone-app.tsx' }, 'Made the Tab bar for Phone app'],
  ['str_replace', { path: 'src/data/teas.json' }, 'Changed the content'],
  ['shell', { command: ['ls', '-l'] }, 'Ran a command'],
  ['mcp__tessary__find_icons', { words: 'tea' }, 'Looked for icons'],
  ['mcp__tessary__call', { name: 'design.look' }, 'Looked at a picture of a screen'],
  ['mcp__tessary__studio_image', {}, 'Used studio image'],
] as const) {
  test(`${name} of ${JSON.stringify(args)} is “${words}”`, () => {
    const targets = ['desktop', 'phone-app'] as const
    assert.equal(stepOf({ id: '', name, args }, { dir: SHOP, screens, targets }).words, words)
  })
}
