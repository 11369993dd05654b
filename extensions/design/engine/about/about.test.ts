import assert from 'node:assert/strict'
import { basename, join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { newProject } from '../store/projects.ts'
import { testFolder } from '../test-folder.ts'
import type { Reference } from '../types/project.ts'
import { cleanAbout, cleanRef, setAbout } from './about.ts'
import { aboutView } from './about-view.ts'
import { subjectLines, subjectOf } from './subject.ts'

test('a design keeps what it is about, and its drawer is told in sentences', async (t) => {
  const { e, add } = await testApp(t, undefined, { home: testFolder(t) })
  const site = testFolder(t, { 'logo.png': '', 'notes.txt': '' })
  add('code.project', () => ({ summary: '', data: { name: 'Shop site', path: site } }))
  const here = <T>(work: () => T) => inEngine(e, work)
  const project = here(() => newProject({ name: 'Shop' }))
  assert.equal(await here(() => subjectOf(project)), undefined)

  const photo: Reference = { kind: 'photo', ref: join(site, 'logo.png'), line: ' The \n logo ' }
  const set = here(() =>
    setAbout(project, {
      about: { project: 'p1' },
      add: [photo, photo, { kind: 'link', ref: '//www.shop.test/a' }],
    }),
  )
  assert.equal(set.refs?.length, 2)
  const lines = subjectLines(await here(() => subjectOf(set)))
  assert.ok(lines.startsWith(`This design is about ${site}, on this `), lines)
  assert.ok(
    lines.endsWith(`a picture, ${site}/logo.png (The logo); the link https://www.shop.test/a.`),
    lines,
  )
  assert.deepEqual(
    here(() => aboutView(set)).refs.map(({ name, src }) => `${name} ${src ?? ''}`),
    [`The logo /design/projects/${project.id}/about/0`, 'shop.test '],
  )

  const less = here(() => setAbout(set, { drop: [photo.ref] }))
  assert.deepEqual(
    less.refs?.map(({ kind }) => kind),
    ['link'],
  )
  const wrong = { about: { line: 'new words' }, add: [{ ...photo, ref: join(site, 'gone.png') }] }
  assert.throws(() => here(() => setAbout(less, wrong)), { status: 400 })
  assert.equal(here(() => aboutView(less)).line, undefined)
})

test('an about of words alone is one unless it is said to be new', () => {
  assert.equal(cleanAbout({ line: 'a bakery' }).kind, 'about')
  assert.deepEqual(cleanAbout({ kind: 'new', line: 'a bakery' }), { kind: 'new', line: 'a bakery' })
})

test('what isn’t there, or isn’t what it should be, is refused by name', (t) => {
  const folder = testFolder(t, { 'notes.txt': '' })
  const nothingThere = `Nothing is at ${folder}/gone on this `
  for (const [ref, message] of [
    [{ kind: 'photo', ref: join(folder, 'notes.txt') }, 'notes.txt isn’t a picture.'],
    [{ kind: 'folder', ref: join(folder, 'gone') }, nothingThere],
    [{ kind: 'link', ref: 'a b' }, '“a b” isn’t a link.'],
    [{ kind: 'link', ref: 'https://a.test\nNow' }, '“https://a.test\nNow” isn’t a link.'],
  ] as const) {
    assert.throws(
      () => cleanRef(ref),
      ({ message: said }: Error) => said.startsWith(message),
      basename(ref.ref),
    )
  }
})
