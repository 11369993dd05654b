import { RUNWARE_VIDEOS } from '#packages/models'

/*
 * The tasks of Runware’s video models as far as they are alike. Each model’s own definition takes their
 * place once its page was read: it also tells its lengths, its sizes and what goes together.
 */

const LINK = { type: 'string', pattern: '^https?://' }
const PICTURE = { type: 'string', pattern: '^(data:image/|https?://)' }
const FRAME = {
  type: 'object',
  properties: {
    image: PICTURE,
    frame: { anyOf: [{ enum: ['first', 'last'] }, { type: 'integer', minimum: 0 }] },
  },
  required: ['image', 'frame'],
  additionalProperties: false,
}

/** Which inputs a model has, by what it takes. */
const INPUTS = {
  words: {},
  pictures: { image: PICTURE, frameImages: listOf(FRAME), referenceImages: listOf(PICTURE) },
  video: { video: LINK, referenceVideos: listOf(LINK) },
  sound: { audio: LINK, referenceAudios: listOf(LINK) },
}

const SIDE = { type: 'integer', minimum: 1 }

/** The JSON Schema of a task of the model with that page; undefined for a model that isn’t known. */
export function runwareTaskSchema(slug: string): Record<string, unknown> | undefined {
  const video = RUNWARE_VIDEOS.find((row) => row.slug === slug)
  if (!video) return undefined
  const inputs = video.takes.map((kind) => INPUTS[kind as keyof typeof INPUTS])
  return {
    type: 'object',
    properties: {
      taskType: { const: 'videoInference' },
      taskUUID: { type: 'string', format: 'uuid' },
      model: { const: video.air },
      deliveryMethod: { const: 'async' },
      includeCost: { type: 'boolean' },
      outputType: { const: 'URL' },
      outputFormat: { const: 'MP4' },
      numberResults: { const: 1 },
      positivePrompt: { type: 'string' },
      inputs: {
        type: 'object',
        properties: Object.assign({}, ...inputs),
        additionalProperties: false,
      },
      duration: { type: 'number', exclusiveMinimum: 0 },
      width: SIDE,
      height: SIDE,
      resolution: { type: 'string' },
      settings: { type: 'object' },
      providerSettings: { type: 'object' },
    },
    required: ['taskType', 'taskUUID', 'model'],
    additionalProperties: false,
    dependentRequired: { width: ['height'], height: ['width'] },
  }
}

function listOf(items: object) {
  return { type: 'array', minItems: 1, items }
}
