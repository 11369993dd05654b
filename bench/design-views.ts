import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { engine, inEngine, load, mount } from '#packages/engine'
import type { NewEntry } from '#packages/sessions'
import { makeDesign } from '../extensions/design/engine/life/layout.ts'
import { sync } from '../extensions/design/engine/life/sync.ts'
import { dirOf } from '../extensions/design/engine/store/folders.ts'
import { THREAD } from '../extensions/design/engine/texts.ts'
import { threadOf } from '../extensions/design/engine/thread/thread.ts'
import { detail } from '../extensions/design/engine/view/detail.ts'
import { home } from '../extensions/design/engine/view/home.ts'

/*
 * What the window reads again at every step of a draw: one design, all designs, and a design’s
 * thread. The floor of each is a small one.
 */

const CALLS = 20
const TIMES = 9

const folder = mkdtempSync(join(tmpdir(), 'bench-design-'))
const e = engine({ home: folder, quiet: true, env: {} })
mount(e, await load([join(import.meta.dirname, '../extensions/design')]))

function median(work: () => unknown) {
  const times = Array.from({ length: TIMES }, () => timed(work))
  return times.sort((a, b) => a - b)[TIMES >> 1] ?? Number.NaN
}

function timed(work: () => unknown) {
  const from = performance.now()
  work()
  return performance.now() - from
}

function designWith(screens: number) {
  const project = makeDesign({
    name: `${screens} screens`,
    targets: ['desktop', 'tablet', 'phone-app'],
  })
  for (let n = 0; n < screens; n++) {
    const text = `export const title = 'S${n}'\nexport default () => <main>${'word '.repeat(500)}</main>\n`
    writeFileSync(join(dirOf(project), `src/screens/S${n}.tsx`), text)
  }
  sync(project)
  return project
}

function threadWith(turns: number) {
  const project = makeDesign({ name: `${turns} turns` })
  const session = project.id
  const brief = {
    request: 'Calmer',
    screens: [],
    more: 0,
    colours: 0,
    components: [],
    comments: [],
    pictures: [],
    for: [],
    may: 'may change anything',
  }
  const system = (id: string, name: string, args: object) =>
    e.sessions.add({ kind: 'system', session, call: { id, name, args } } as NewEntry)
  e.sessions.entries.batch(() => {
    for (let turn = 1; turn <= turns; turn++) {
      system(`t${turn}`, THREAD.given, { given: brief })
      for (let n = 0; n < CALLS; n++) {
        const call = { id: `${turn}-${n}`, name: 'edit_file', args: { path: 'src/tokens.css' } }
        e.sessions.add({ kind: 'call', session, call })
        e.sessions.add({ kind: 'result', session, call, result: 'line\n'.repeat(200) })
      }
      system(`t${turn}`, THREAD.end, { tone: 'done', line: 'Tiny · 4 s', did: [] })
    }
  })
  return project
}

function tell(what: string, ms: number, floor: number, than: string) {
  console.log(`${what}: ${ms.toFixed(1)} ms, ${(ms / floor).toFixed(1)} times ${than}`)
}

inEngine(e, () => {
  const [small, large] = [designWith(6), designWith(60)]
  const first = timed(() => detail(large))
  tell(
    '60 screens on 3 targets, read first',
    first,
    median(() => detail(large)),
    'read again',
  )
  const again = median(() => detail(large))
  tell(
    '60 screens on 3 targets, read again',
    again,
    median(() => detail(small)),
    '6 screens',
  )

  for (let n = 2; n < 10; n++) makeDesign({ name: 'Tea' })
  const ten = median(home)
  for (let n = 10; n < 200; n++) makeDesign({ name: 'Tea' })
  tell('200 designs', median(home), ten, '10 designs')

  const [short, long] = [threadWith(10), threadWith(300)]
  tell(
    'a thread of 300 turns',
    median(() => threadOf(long)),
    median(() => threadOf(short)),
    '10',
  )
})
e.close()
rmSync(folder, { recursive: true, force: true })
