import assert from 'node:assert/strict'
import { symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { testCode } from '../test-code.ts'
import { sessionThing } from '../things.ts'

test('a project reads as its README and its recent sessions', async (t) => {
  const { driver } = fakeHelper([{ steps: [{ kind: 'text', text: 'Made it.' }] }])
  const { e, here, start, over, project } = await testCode(t, driver)
  const session = await start('Make a cart')
  await over(session)
  const read = async (id: string) =>
    here(() => e.spaces.readers.get('code')?.({ ...sessionThing(session), id, at: 0, spaces: [] }))
  const text = () => read(`code:project-${project.id}`)

  writeFileSync(join(project.folder, 'README.md'), '# The shop')
  assert.match(
    (await text()) ?? '',
    /Recent sessions:\n- .* Make a cart \(done\)\n {2}Made it\.\n\n(.*\n)*Its README:\n# The shop$/,
  )
  assert.match((await read(`code:${session.id}`)) ?? '', /Make a cart/)
  await assert.rejects(async () => read('code:gone'), { status: 404 })
})

test('a README that leads out of its folder isn’t read', async (t) => {
  const { e, here, project } = await testCode(t, fakeHelper([]).driver)
  symlinkSync('/etc/hostname', join(project.folder, 'README.md'))
  const thing = {
    id: `code:project-${project.id}`,
    app: 'code',
    kind: 'project',
    title: '',
    open: '',
  }
  const text = await here(() => e.spaces.readers.get('code')?.({ ...thing, at: 0, spaces: [] }))
  assert.doesNotMatch(text ?? '', /README/)
})
