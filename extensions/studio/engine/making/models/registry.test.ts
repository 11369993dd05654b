import assert from 'node:assert/strict'
import { test } from 'node:test'
import { PICKS, RUNWARE_VIDEOS, SNAPSHOT } from '#packages/models'
import { checkInputs } from '../rules/check-inputs.ts'
import { modeSettings } from '../rules/modes.ts'
import { PARTS } from '../rules/parts.ts'
import type { MediaItem } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import { rolesFor } from './entry-facts.ts'
import { entryOf, entryOn, onRunware, REGISTRY } from './registry.ts'
import { taskFor } from './task-for.ts'

const SECTIONS = ['image', 'video', 'sound']
const OUTPUTS = ['image', 'video', 'audio', 'speech', 'transcription']

test('Studio can use every picture, video and sound model that Models offers', () => {
  const models = SNAPSHOT.models.filter(({ outputs }) => outputs.some((it) => OUTPUTS.includes(it)))
  const picks = PICKS.filter(({ section = '' }) => SECTIONS.includes(section))
  const ids = [...models, ...picks].map(({ id }) => id)
  assert.ok(ids.length > 20)
  assert.deepEqual(
    ids.filter((id) => !entryOf(id)),
    [],
  )
  for (const { same, air } of RUNWARE_VIDEOS) {
    assert.equal(entryOn(same, 'runware')?.runware?.air, air, same)
  }
})

test('there is a model for every part but two, and one pick for each task', () => {
  const lacking = PARTS.filter((part) => !REGISTRY.some((entry) => taskFor(part, entry)))
  assert.deepEqual(
    lacking.map(({ id }) => id),
    ['v-upscale', 's-effect'],
  )
  const picks = REGISTRY.flatMap(({ tasks }) => tasks.filter((use) => use.default))
  const tasks = picks.map(({ task }) => task)
  assert.deepEqual(tasks, [...new Set(tasks)])
})

test('a video model has a size and a price for all that it lets people pick', () => {
  const lacking = REGISTRY.flatMap((entry) => {
    const onBoth = onRunware(entry)
    return [...unsized(entry), ...(onBoth ? unsized(onBoth) : []), ...unpriced(entry)]
  })
  assert.deepEqual(lacking, [])
})

/** The shapes that Runware isn’t told in pixels. */
function unsized({ id, video, runware }: ModelEntry): string[] {
  if (!video || !runware) return []
  return video.modes
    .filter(({ size }) => size === 'dims')
    .flatMap((mode) => {
      const { resolutions, aspects } = modeSettings({ ...video, sound: false }, mode)
      return resolutions.flatMap((resolution) =>
        [...aspects]
          .filter((aspect) => !runware.dims?.[resolution]?.[aspect])
          .map((aspect) => `${id} ${resolution} ${aspect}`),
      )
    })
}

/** The settings that no shipped price is for. */
function unpriced({ id, video, pricing, researched = {} }: ModelEntry): string[] {
  if (!video) return []
  const rows =
    pricing.rule === 'runware-rates'
      ? pricing.rates.map(({ label, ...row }) => ({ key: `rw.${label}`, ...row }))
      : pricing.rule === 'video-seconds'
        ? pricing.skus.map(({ key, ...row }) => ({ key: `sku.${key}`, ...row }))
        : []
  const sounds = video.sound === 'choice' ? [true, false] : [video.sound === 'always']
  return video.resolutions.flatMap((resolution) =>
    sounds
      .filter((sound) => {
        const row = rows.find(
          ({ res, audio = sound }) => (res?.includes(resolution) ?? true) && audio === sound,
        )
        return !row || !researched[row.key]
      })
      .map((sound) => `${id} ${resolution} ${sound ? 'with' : 'without'} sound`),
  )
}

const photo: MediaItem = { kind: 'image' }
const clip: MediaItem = { kind: 'video', seconds: 4 }

for (const [id, items] of [
  ['v-photo', [photo]],
  ['v-start-end', [photo, photo]],
  ['v-keyframes', [{ ...photo, role: 'reference' }]],
  ['v-motion', [clip]],
  ['v-talk', [photo, { kind: 'audio', seconds: 4 }]],
  ['v-change', [clip]],
  ['v-longer', [clip]],
] as const satisfies [string, MediaItem[]][]) {
  test(`what ${id} needs at least suits every model that does it, on each service`, () => {
    const part = PARTS.find((one) => one.id === id)
    const refused = REGISTRY.flatMap((entry) => [entry, onRunware(entry) ?? entry]).flatMap(
      (entry) => {
        const task = part && taskFor(part, entry)
        if (!task) return []
        const roles = rolesFor(entry, task, items)
        const withRoles = items.map((item, at) => ({ ...item, role: roles[at] }))
        const problems = checkInputs(entry, withRoles, entry.video?.modes, task)
        return problems.map(({ message }) => message)
      },
    )
    assert.deepEqual(refused, [])
  })
}

test('a model of OpenRouter’s has one record for Runware, with prices of its own', () => {
  const veo = entryOn('google/veo-3.1-fast', 'runware')
  assert.equal(entryOn('google/veo-3.1-fast', 'runware'), veo)
  assert.deepEqual(
    { via: veo?.via, priceKey: veo?.priceKey, route: veo?.runwareRoute },
    { via: 'runware', priceKey: 'google/veo-3.1-fast@runware', route: undefined },
  )
  const flux = 'black-forest-labs/flux.2-pro'
  assert.equal(entryOn(flux, 'runware'), entryOf(flux))
})
