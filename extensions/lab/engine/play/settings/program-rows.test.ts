import assert from 'node:assert/strict'
import { test } from 'node:test'
import { hooks } from '../../state/hooks.ts'
import { install } from '../../tools/install.ts'
import type { DetectedTool } from '../../types/catalogue.ts'
import type { PlayView } from '../../types/play.ts'
import { programRows } from './program-rows.ts'
import { labWith } from './test-lab.ts'

const JQ: DetectedTool = { id: 'jq', kind: 'program', found: '/opt/jq', version: '1.7' }
const BREW = { id: 'brew', name: 'Homebrew', present: true, needs: { brew: '/opt/brew' } }

test('a program is here, on its way, failed or missing', (t) =>
  labWith(
    t,
    {
      detect: () => ({ tools: [JQ], ways: [BREW] }),
      inventory: { plan: () => [], atStart: false, watch: false },
    },
    async () => {
      t.mock.method(hooks, 'startInstall', async () => ({ state: 'open' }) as PlayView)
      await install('gh')
      t.mock.method(hooks, 'startInstall', async () => {
        throw new Error('no terminal')
      })
      await assert.rejects(install('git'))
      const rows = await programRows({ system: 'darwin' })
      const rowOf = (id: string) => {
        const { state, version, how, hover, code, why } = rows.find((row) => row.id === id) ?? {}
        return [state, version, how, hover?.split('\n').slice(1).join(' | '), code, why]
      }
      const missing = 'Not on this computer'
      const press = `${missing} | Press Install to install it: brew install`
      assert.deepEqual(rowOf('jq').slice(0, 3), ['here', '1.7', 'on the PATH · 1.7'])
      assert.match(String(rowOf('jq')[3]), /^found on the PATH · \/opt\/jq · /)
      const going = `${missing} | Installing: press to show it`
      assert.deepEqual(rowOf('gh'), ['installing', '', undefined, going, null, undefined])
      const failed = ['failed', '', undefined, `${press} git`, null, 'no terminal']
      assert.deepEqual(rowOf('git'), failed)
      assert.ok(rows.some(({ state, none, ways }) => state === 'missing' && !none && ways?.way))
      // It is shown as it is here, though Windows has no command for it.
      assert.equal(
        (await programRows({ system: 'win32' })).find(({ id }) => id === 'jq')?.state,
        'here',
      )
    },
  ))
