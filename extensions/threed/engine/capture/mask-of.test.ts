import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { test } from 'node:test'
import { pictures } from '#packages/media'
import { makingHome } from '../make/test-make.ts'
import type { PullSpot } from '../types/model.ts'
import { playMac } from './test-mac.ts'

test('a thing in a box is pulled out of a photo, also without a Mac', async (t) => {
  const home = await makingHome(t)
  const { make, draw, model, file, ended, within } = home.start()
  const photo = await draw('Shelf.png')
  const card = await make({ photo, pull: { box: [0.25, 0.5, 0.5, 1] } })
  await ended(card.run)

  const { state, line, versions, making } = model((card.data as { model: string }).model)
  assert.deepEqual([state, line, versions[0]?.from], ['ready', undefined, 'pulled'])
  assert.deepEqual(
    making?.stages.map(({ key, state: is }) => `${key} ${is}`),
    ['mask done', 'model done', 'save done'],
  )
  const mask = file('Shelf/made-from/mask.png')
  const { width, height } = await within(() => pictures().facts(mask))
  assert.deepEqual([width, height], [1536, 768], 'as large as the photo that is sent')
  const levels = await within(() => pictures().grey(mask, { width: 8, height: 4 }))
  assert.deepEqual(
    [...levels].map((level, at) => (level > 127 ? at : -1)).filter((at) => at >= 0),
    [18, 19, 26, 27],
  )
  const sent = home.service.tasks.find(({ taskType }) => taskType === '3dInference')
  assert.match(JSON.stringify(sent?.inputs), /"mask":"data:image\/png;base64,iVBOR/)
})

test('without a Mac a thing at a point isn’t found, and a box is asked for', async (t) => {
  const home = await makingHome(t)
  const { make, draw, model, ended } = home.start()
  const card = await make({ photo: await draw('Shelf.png'), pull: { point: [0.5, 0.5] } })
  await ended(card.run)
  const { state, line, cost } = model((card.data as { model: string }).model)
  assert.deepEqual([state, cost], ['failed', 0])
  assert.equal(
    line,
    'Couldn’t make it: Pulling one thing out of a photo needs macOS 14 or later. Drag a box around it instead.',
  )
})

const LIFT = `
[ "$HOME" = "$PWD" ] || exit 3
if [ "$3 $4" = "point 0.25" ]; then printf thing > "$2"; echo '{}'; exit 0; fi
echo '{"none":true}'; exit 1
`

test('on a Mac Vision finds the thing, and where nothing stands out the box is taken', async (t) => {
  const home = await makingHome(t)
  const { make, draw, model, file, ended, within } = home.start()
  within(() => playMac(t, LIFT))
  const photo = await draw('Shelf.png')
  const first = await make({ photo, pull: { point: [0.25, 0.5] } })
  const { model: id } = first.data as { model: string }
  await ended(first.run)
  assert.equal(readFileSync(file('Shelf/made-from/mask.png'), 'utf8'), 'thing')

  for (const [pull, line, current] of [
    [
      { point: [0.5, 0.5] },
      /Nothing stands out at that point\. Drag a box around it instead\.$/,
      1,
    ],
    [{ box: [0, 0, 0.5, 0.5] }, /^$/, 2],
  ] as const) {
    await ended((await make({ model: id, photo, pull: pull as PullSpot })).run)
    assert.match(model(id).line ?? '', line)
    assert.equal(model(id).current, current)
  }
})
