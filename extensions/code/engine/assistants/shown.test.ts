import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { codingHelpers, type SetupJob } from '#packages/helpers'
import { fakeHelper } from '#packages/helpers/src/fake.ts'
import { act, catalogue, doneWith } from './shown.ts'

test('a helper is signed in to from Code, which then looks for it again', async (t) => {
  let job: SetupJob | undefined
  let signedIn = false
  const heard = new Set<(id: string) => void>()
  const tell = (next: SetupJob) => {
    job = next
    for (const hear of heard) hear('claude-code')
  }
  const { driver } = fakeHelper([])
  const bin = driver.ownBin()
  const helpers = codingHelpers({
    drivers: {
      'claude-code': {
        ...driver,
        detect: async () => ({ state: signedIn ? 'ready' : 'signed_out', bin, how: 'Max plan' }),
      },
    },
  })
  const { e } = await testApp(t, join(import.meta.dirname, '../..'), {
    codingHelpers: {
      ...helpers,
      installed: () => ({ version: '2.1.0', bin, home: '/fake' }),
      setupOf: () => job,
      onSetup(listener) {
        heard.add(listener)
        return () => heard.delete(listener)
      },
      signIn() {
        tell({ doing: 'signing_in', what: 'sign-in', lines: [] })
        return job as SetupJob
      },
    },
  })
  const claude = async (list: ReturnType<typeof catalogue>) => {
    const { state, by, version, how, busy, setup } = (await list)[0] ?? {}
    return { state, by, version, how, busy, ended: setup?.ended }
  }
  const here = <T>(work: () => T) => inEngine(e, work)
  const own = { by: 'app', version: '2.1.0' }

  await here(() => catalogue({ fresh: true }))
  assert.deepEqual(await claude(here(() => act('claude-code', 'sign-in'))), {
    ...own,
    state: 'signed_out',
    how: undefined,
    busy: 'signing_in',
    ended: undefined,
  })
  signedIn = true
  tell({ doing: '', what: 'sign-in', lines: [], ended: 'signed_in' })
  const ready = { ...own, state: 'ready', how: 'Max plan', busy: undefined }
  assert.deepEqual(await claude(here(() => catalogue({ fresh: true }))), {
    ...ready,
    ended: 'signed_in',
  })
  assert.deepEqual(await claude(here(() => doneWith('claude-code'))), {
    ...ready,
    ended: undefined,
  })
  await assert.rejects(
    here(() => act('aider', 'install')),
    { status: 400 },
  )
})
