import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Home } from '#packages/store/light.ts'
import type { Platform } from '../platform/types.ts'
import { homeViews } from './home-views.ts'

test('the window sees a home with its picture, its place and its person', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-view-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const picture = join(folder, 'picture.png')
  writeFileSync(picture, 'png')
  mkdirSync(join(folder, 'extensions/tessary'), { recursive: true })
  writeFileSync(join(folder, 'extensions/tessary/person.json'), '{"handle": "ada"}')

  let count = 0
  const thumbnail = async () => Buffer.from(`${++count}`)
  const keys = { serviceOf: () => 'The Tessary' }
  const { viewOf } = homeViews({ platform: { thumbnail } as unknown as Platform, keys } as never)
  const home: Home = {
    id: 'default',
    name: null,
    picture,
    folder,
    created: 1,
    opened: 2,
    passcode: true,
  }
  const { picture: _, ...fields } = home
  const view = { ...fields, shown: folder, first: true, service: 'The Tessary', handle: 'ada' }
  const first = 'data:image/png;base64,MQ==#'
  assert.deepEqual(await viewOf(home), { ...view, pic: first })
  assert.equal((await viewOf(home)).pic, first)

  // The same place, another picture.
  utimesSync(picture, 1, 1)
  assert.equal((await viewOf(home)).pic, 'data:image/png;base64,Mg==#')

  const gone = join(homedir(), '.thetessary-gone')
  const { pic, handle, shown } = await viewOf({
    ...home,
    folder: gone,
    picture: join(gone, 'a.png'),
  })
  assert.deepEqual({ pic, handle, shown }, { pic: null, handle: null, shown: '~/.thetessary-gone' })
})
