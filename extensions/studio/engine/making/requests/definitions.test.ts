import assert from 'node:assert/strict'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { studio } from '../../state/studio.ts'
import { testMedia } from '../../test-media.ts'
import { entryOf, entryOn } from '../models/registry.ts'
import type { ModelEntry } from '../types/model.ts'
import {
  openRouterVideoProblem,
  runwareTaskProblem,
  saveOpenRouterVideos,
  saveRunwareSchema,
} from './definitions.ts'

const PAGE_TASK = {
  type: 'object',
  description: 'One task',
  properties: {
    taskUUID: { type: 'string', format: 'uuid' },
    duration: { enum: [4, 8] },
    positivePrompt: { type: 'string', maxLength: 5 },
    inputs: {
      type: 'object',
      properties: {
        frameImages: {
          type: 'array',
          maxItems: 2,
          items: { type: 'object', properties: { image: {}, frame: {} }, required: ['image'] },
        },
        video: { type: 'string' },
      },
      additionalProperties: false,
    },
    width: { type: 'integer', multipleOf: 8 },
    resolution: {},
  },
  required: ['taskUUID', 'duration'],
  allOf: [
    {
      if: { properties: { inputs: { required: ['video'] } }, required: ['inputs'] },
      // biome-ignore lint/suspicious/noThenProperty: JSON Schema’s own word.
      then: { not: { anyOf: [{ required: ['width'] }, { required: ['duration'] }] } },
    },
    { not: { allOf: [{ required: ['width'] }, { required: ['resolution'] }] } },
  ],
}

test('what a model’s page on Runware tells replaces what came with the app', async (t) => {
  const { here } = await testMedia(t)
  const entry = entryOn('google/veo-3.1-fast', 'runware') as ModelEntry
  const why = (task: object) =>
    here(() => runwareTaskProblem(entry, { ...task }))?.replace(
      "Runware's definition of Veo 3.1 Fast doesn't allow this: ",
      '',
    )
  assert.equal(why({ taskType: 'videoInference', model: 'google:3@3', duration: 5 }), undefined)
  await here(() => saveRunwareSchema('google-veo-3-1-fast', { components: {} }))
  assert.equal(why({ taskType: 'videoInference', model: 'other' }), 'model must be "google:3@3"')

  const schemas = { RequestBody: { type: 'array', items: PAGE_TASK } }
  await here(() => saveRunwareSchema('google-veo-3-1-fast', { components: { schemas } }))
  for (const [task, reason] of [
    [{ duration: 4 }, undefined],
    [{}, 'duration is required'],
    [{ duration: 5 }, 'duration must be 4, 8'],
    [{ duration: 4, width: 9 }, 'width must be a multiple of 8'],
    [{ duration: 4, positivePrompt: 'A wave' }, 'positivePrompt must be at most 5 characters'],
    [{ duration: 4, inputs: { audio: '' } }, "inputs.audio isn't allowed"],
    [
      { duration: 4, inputs: { frameImages: [{ frame: 'first' }] } },
      'inputs.frameImages[0].image is required',
    ],
    [
      { duration: 4, inputs: { video: '' } },
      'when inputs.video is sent: leave out width and duration',
    ],
    [{ duration: 4, width: 8, resolution: '720p' }, "width and resolution can't be sent together"],
  ] as const) {
    assert.equal(why(task), reason)
  }
  const other = { components: { schemas: { RequestBody: { items: { $ref: '#/elsewhere' } } } } }
  await here(() => saveRunwareSchema('google-veo-3-1-fast', other))
  assert.match(why({ duration: 4 }) ?? '', /isn't available/)
  assert.equal(
    here(() => runwareTaskProblem({ ...entry, runware: undefined }, {})),
    "Veo 3.1 Fast: Runware's request definition isn't available, so nothing is sent",
  )
})

test('OpenRouter’s list decides what a video request may hold', async (t) => {
  const { here } = await testMedia(t)
  const entry = entryOf('google/veo-3.1-fast') as ModelEntry
  const why = (body: object) =>
    here(() => openRouterVideoProblem(entry, { ...body }))?.split('allow this: ')[1]
  assert.equal(why({ prompt: 'Waves', generate_audio: true }), undefined)

  const listing = {
    id: 'google/veo-3.1-fast',
    supported_durations: [4, 8],
    supported_frame_images: ['first_frame'],
    upscale_factor: { min: 1, max: 2 },
  }
  await here(() => saveOpenRouterVideos([listing, { name: 'no id' }]))
  await here(() => saveOpenRouterVideos([]))
  const options = { google: { parameters: { seed: 1 } } }
  for (const [body, reason] of [
    [{ duration: 4, resolution: '720p', aspect_ratio: '16:9' }, undefined],
    [{ prompt: ' ' }, 'a prompt is needed unless a photo is the first frame'],
    [{ duration: 5 }, "duration 5 isn't one of 4, 8"],
    [
      { frame_images: [{ frame_type: 'last_frame' }] },
      'frame_type "last_frame" isn\'t one of "first_frame"',
    ],
    [{ generate_audio: false }, "generate_audio isn't a setting it lists"],
    [{ upscale_factor: 3 }, 'upscale_factor 3 is outside 1–2'],
    [{ provider: { options } }, 'the option "seed" isn\'t one it passes through'],
  ] as const) {
    assert.equal(why({ prompt: 'Waves', ...body }), reason)
  }

  // A file that somebody else replaced counts after a moment, and a broken one lets nothing out.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() + 6000 })
  here(() => {
    const { definitions } = studio().dirs
    mkdirSync(definitions, { recursive: true })
    writeFileSync(join(definitions, 'openrouter-videos.json'), '{')
  })
  assert.equal(
    here(() => openRouterVideoProblem(entry, { prompt: 'Waves' })),
    "Veo 3.1 Fast: OpenRouter's list of video models can't be read, so nothing is sent",
  )
})
