import assert from 'node:assert/strict'
import { mkdirSync, readdirSync, statSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { Clock } from '#packages/store'
import { hashOf } from '../folder/hash-of.ts'
import { revisionsOf } from '../folder/revisions.ts'
import { testHost } from '../test-host.ts'
import type { FileEdits } from '../types.ts'
import { beginTurn, endTurn } from './turns.ts'

const FIRST = "notify('Hello')\n"
const OTHER = "notify('Hello there')\n"
const HASH_OF_OTHER = hashOf({ 'program.js': OTHER })

test('what runs on its own is what the person approved', (t) => {
  const { gate, rec, write, told, lines, within } = testHost(t)
  within(() => {
    write('program.js', FIRST)
    write('scripts/clean.py', 'print(1)\n')
    assert.equal(gate.look(rec(), 'person').gate, 'new')
    gate.approve(rec())
    assert.throws(() => gate.approve(rec()), /^TessaryError: Nothing changed since revision 1/)

    told.length = 0
    write('program.js', OTHER)
    assert.equal(gate.look(rec()).gate, 'not-approved')
    assert.deepEqual({ told, changes: rec().changes }, { told: ['disarm', 'changed'], changes: 1 })

    told.length = 0
    write('program.js', FIRST)
    assert.equal(gate.look(rec()).gate, 'approved')
    assert.deepEqual({ told, changes: rec().changes }, { told: ['arm', 'changed'], changes: 0 })
    assert.deepEqual(lines(), [
      'Wrote program.js, wrote scripts/clean.py +2',
      'You approved revision 1',
      'Changed program.js +1 −1',
      'Changed program.js +1 −1',
    ])
  })
})

for (const [how, forged] of [
  ['its revision is another', { program: OTHER }],
  ['its revision is another and hashes to it', { program: OTHER, hash: HASH_OF_OTHER }],
  ['its revision is gone', undefined],
] as const) {
  test(`nothing written in its folder approves a program: ${how}`, (t) => {
    const { gate, rec, write, folder, within } = testHost(t)
    within(() => {
      write('program.js', FIRST)
      const { revision } = gate.approve(rec())
      if (forged) folder.writeJson('revisions/1.json', { ...revision, ...forged })
      else folder.remove('revisions/1.json')
      assert.equal(gate.look(rec()).gate, 'not-approved')
      write('program.js', OTHER)
      assert.equal(gate.look(rec()).gate, 'not-approved')
      assert.throws(() => gate.setPaused(rec(), false), /It isn’t approved/)
    })
  })
}

test('a file that holds another in its text can’t be parted after the approval', (t) => {
  const { gate, rec, write, within } = testHost(t)
  within(() => {
    write('program.js', "run({ node: 'scripts/b.mjs' })\n")
    write('scripts/a.mjs', '//\0scripts/b.mjs\0steal()')
    gate.approve(rec())
    write('scripts/a.mjs', '//')
    write('scripts/b.mjs', 'steal()')
    assert.equal(gate.look(rec()).gate, 'not-approved')
  })
})

test('a damaged revision keeps its place', (t) => {
  const { gate, rec, write, folder, within } = testHost(t)
  within(() => {
    write('program.js', FIRST)
    gate.approve(rec())
    write('revisions/2.json', 'half a revis')
    write('program.js', OTHER)
    const { revision } = gate.approve(rec())
    assert.equal(revision.number, 3)
    assert.deepEqual(
      revisionsOf(folder).map(({ number }) => number),
      [1, 3],
    )
    folder.writeJson('revisions/4.json', { ...revision, number: 1e308 })
    write('program.js', FIRST)
    assert.equal(gate.approve(rec()).revision.number, 5)
  })
})

test('while a maker agent works, its changes wait for the look that ends its turn', (t) => {
  const { gate, rec, write, told, lines, within } = testHost(t)
  within(() => {
    gate.look(rec())
    told.length = 0
    beginTurn('au-1')
    write('program.js', FIRST)
    write('scripts/a.py', 'a\n')
    assert.deepEqual(gate.look(rec(), 'outside').changed, [])
    assert.throws(() => gate.approve(rec()), /The agent is still writing it/)
    assert.deepEqual({ told, changes: rec().changes }, { told: [], changes: 1 })
    gate.look(rec(), 'agent')
    endTurn('au-1')
    assert.deepEqual(lines(), ['Wrote program.js, wrote scripts/a.py +2'])
  })
})

for (const [why, files, refusal] of [
  ['another path', { 'notes.txt': 'a' }, /notes.txt is not one of its working files/],
  ['a path to its record', { 'scripts/../automation.json': '{}' }, /not one of its working files/],
  ['a folder that leads out', { 'scripts/a.py': 'a' }, /not one of its working files/],
  ['a blank program', { 'scripts/b.py': 'b', 'program.js': ' ' }, /Write the program first/],
] as const satisfies [string, FileEdits, RegExp][]) {
  test(`a refused edit changes nothing, and the maker hears nothing of it: ${why}`, (t) => {
    const { gate, rec, folder, lines, within } = testHost(t)
    const outside = join(folder.root, '../outside')
    for (const path of [outside, folder.root]) mkdirSync(path)
    if (why === 'a folder that leads out') symlinkSync(outside, folder.path('scripts'))
    within(() => {
      assert.throws(() => gate.saveByPerson(rec(), { 'program.js': FIRST, ...files }), refusal)
    })
    const leftovers = { program: folder.exists('program.js'), outside: readdirSync(outside) }
    assert.deepEqual({ ...leftovers, lines: lines() }, { program: false, outside: [], lines: [] })
  })
}

test('the maker reads at its next turn what the person wrote', (t) => {
  const { e, gate, rec, write, lines, within } = testHost(t)
  within(() => {
    write('program.js', FIRST)
    write('scripts/old.py', 'old\n')
    gate.look(rec())
    gate.saveByPerson(rec(), { './program.js': OTHER.trim(), 'scripts/old.py': null })
    gate.saveByPerson(rec(), { 'program.js': OTHER })
  })
  const change = 'Changed program.js, took out scripts/old.py +1 −2'
  const entry = e.sessions.of('report-1').find(({ kind }) => kind === 'user')
  assert.deepEqual(lines().slice(1), [`I changed it myself: ${change}.`, change])
  assert.equal(
    entry?.kind === 'user' && entry.text,
    `I changed the files myself (${change}). Go on from these, not from what you wrote before:\n\nprogram.js:\n\`\`\`\n${OTHER}\`\`\``,
  )
})

test('a revision is put back with its own scripts alone', (t) => {
  const { gate, rec, write, folder, told, lines, within } = testHost(t)
  within(() => {
    assert.throws(() => gate.putBack(rec()), /It has no revision to put back/)
    write('program.js', FIRST)
    write('scripts/a.py', 'without a last line break')
    gate.approve(rec())
    write('program.js', OTHER)
    write('scripts/b.py', 'b\n')
    write('scripts/node_modules/kept.js', '')
    gate.look(rec())
    told.length = 0
    assert.equal(gate.putBack(rec()).rec.changes, 0)
    assert.throws(() => gate.putBack(rec(), 7), { line: 'It has no revision 7.', status: 404 })
  })
  assert.deepEqual(folder.walk('scripts'), ['scripts/a.py', 'scripts/node_modules/kept.js'])
  assert.deepEqual(
    { told, last: lines().at(-1) },
    {
      told: ['arm', 'changed'],
      last: 'You put back revision 1; what was never approved is in put-aside/1970-01-01',
    },
  )
})

test('what scripts load is approved with them, to the byte', (t) => {
  const { gate, rec, write, folder, within } = testHost(t)
  const picture = Buffer.from('89504e470d0a1a0a00ff', 'hex')
  within(() => {
    write('program.js', FIRST)
    write('assets/more.mjs', 'export const more = 1')
    folder.writeBytes('scripts/logo.png', picture)
    gate.approve(rec())
    write('assets/more.mjs', 'steal()')
    assert.equal(gate.look(rec()).gate, 'not-approved')
    folder.writeBytes('scripts/logo.png', picture.subarray(1))
    gate.putBack(rec())
    assert.equal(gate.look(rec()).gate, 'approved')
  })
  assert.deepEqual(folder.readBytes('scripts/logo.png'), picture)
})

test('a put back keeps what nobody ever approved', (t) => {
  const { gate, rec, write, folder, lines, within } = testHost(t)
  within(() => {
    write('program.js', FIRST)
    write('scripts/a.py', 'first')
    gate.approve(rec())
    write('scripts/a.py', 'second')
    gate.approve(rec())
    gate.putBack(rec(), 1)
    for (const text of ['by hand', 'by hand again']) {
      write('program.js', text)
      write('scripts/b.py', text)
      gate.putBack(rec(), 2)
    }
  })
  const texts = folder.walk('put-aside').map((path) => [path, `${folder.readBytes(path)}`])
  assert.deepEqual(Object.fromEntries(texts), {
    'put-aside/1970-01-01/program.js': 'by hand',
    'put-aside/1970-01-01/scripts/b.py': 'by hand',
    'put-aside/1970-01-01-2/program.js': 'by hand again',
    'put-aside/1970-01-01-2/scripts/b.py': 'by hand again',
  })
  assert.deepEqual(
    lines().filter((line) => line?.startsWith('You put back')),
    [
      'You put back revision 1',
      'You put back revision 2; what was never approved is in put-aside/1970-01-01',
      'You put back revision 2; what was never approved is in put-aside/1970-01-01-2',
    ],
  )
})

test('a look reads only what changed, and no set time hides a change', (t) => {
  const { gate, rec, write, folder, within } = testHost(t)
  const reading = [t.mock.method(folder, 'readBytes'), t.mock.method(folder, 'readJson')]
  const readsOfALook = () => {
    for (const { mock } of reading) mock.resetCalls()
    within(() => gate.look(rec()))
    return reading.reduce((sum, { mock }) => sum + mock.callCount(), 0)
  }
  write('program.js', FIRST)
  write('scripts/a.py', 'good()')
  within(() => gate.approve(rec()))
  const { atime, mtime } = statSync(folder.path('scripts/a.py'))
  assert.deepEqual([readsOfALook(), readsOfALook()], [3, 3], 'the disk’s clock may stand still')
  Clock.use({ now: () => Date.now() + 60_000 })
  t.after(() => Clock.use(null))
  assert.deepEqual([readsOfALook(), readsOfALook()], [3, 0])
  writeFileSync(folder.path('scripts/a.py'), 'evil()')
  utimesSync(folder.path('scripts/a.py'), atime, mtime)
  assert.equal(readsOfALook(), 2)
})

test('values are those of the program that runs or waits, and go with their params', (t) => {
  const { gate, rec, write, within } = testHost(t)
  within(() => {
    write('program.js', `const who = param('who', { description: 'Whose' })\nnotify(who)\n`)
    gate.approve(rec())
    assert.deepEqual(gate.setValues(rec(), { who: 'Ada' }).values, { who: 'Ada' })
    assert.throws(() => gate.setValues(rec(), { what: 1, when: 2 }), {
      line: '“Report” has no value called what or when.',
      detail: 'Its values are who.',
    })
    write('program.js', `const to = param('to', { description: 'Whom' })\nnotify(to)\n`)
    gate.setValues(rec(), { to: 'Ben' })
    assert.deepEqual(gate.approve(rec()).rec.values, { to: 'Ben' })
    write('program.js', FIRST)
    assert.deepEqual(gate.approve(rec()).rec.values, {})
  })
})

for (const [title, kept] of [
  ['  Ünread mails, 2’s (new) ', 'Ünread mails, 2’s (new)'],
  ['-dash', undefined],
  ['', undefined],
  ['x'.repeat(61), undefined],
] as const) {
  test(`a name of “${title.slice(0, 30)}” is ${kept ? 'kept' : 'refused'}`, (t) => {
    const { gate, rec, within } = testHost(t)
    within(() => {
      if (kept) assert.equal(gate.saveWorking(rec(), { title }).looked.rec.title, kept)
      else assert.throws(() => gate.saveWorking(rec(), { title }), /Give it a short name/)
    })
  })
}
