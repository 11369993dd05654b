import { z } from 'zod'
import { badInput, missing, parseJson, present, TessaryError } from '#packages/contracts'
import { ADDRESSES, OLLAMA } from '#packages/models'
import { platformWords, readText } from '#packages/os'
import type { PullPlan } from '../types/pulls.ts'
import { reach } from './reach.ts'
import { roomForPull } from './room.ts'
import { freeShelfName } from './shelf-place.ts'

const NAME = /^(?:(?<namespace>[\w.-]+)\/)?(?<model>[\w.-]+)(?::(?<tag>[\w.-]+))?$/

const LOCAL_WAIT_MS = 5_000
const WAIT_MS = 30_000
const LICENCE_WAIT_MS = 20_000

const MANIFEST_TYPE = 'application/vnd.docker.distribution.manifest.v2+json'
const LAYER_TYPE = 'application/vnd.ollama.image.'
const LICENCE_TYPE = `${LAYER_TYPE}license`
/** Bytes. */
const MOST_LICENCE = 64 * 1024
/** Letters of a licence’s first line. */
const MOST_LINE = 120

const text = z.string().catch('')
const size = z.number().nonnegative().catch(0)

const LOCAL = z.object({ models: z.array(z.object({ name: text, model: text })).catch([]) })

const LAYER = z.object({ mediaType: text, digest: text, size })
type Layer = z.infer<typeof LAYER>

const MANIFEST = z.object({
  layers: z.array(LAYER),
  config: z.object({ size }).catch({ size: 0 }),
})

/** Throws for a name that Ollama can’t have, and for what isn’t in its library. */
export async function planOllama(id: string): Promise<PullPlan> {
  const { namespace = 'library', model = '', tag = 'latest' } = NAME.exec(id)?.groups ?? {}
  if (!model || [namespace, model, tag].some((part) => /^\.+$/.test(part))) {
    throw badInput(`“${id}” isn’t an Ollama name like qwen2.5:0.5b.`)
  }
  const { computer } = platformWords()
  const isThere = await ollamaHas(id)
  if (isThere === undefined) {
    throw new TessaryError(`Ollama isn’t answering on this ${computer}.`, {
      fix: 'Open Ollama, then pull again.',
      status: 409,
    })
  }
  const free = await roomForPull()
  const plan: PullPlan = {
    kind: 'model',
    from: 'ollama',
    id,
    shelf: freeShelfName('model', id),
    files: [],
    bytes: 0,
    gated: false,
    needsAccount: false,
    how: `ollama · on this ${computer}`,
    free,
    fits: true,
  }
  if (isThere) {
    const line = `${id} is already in Ollama on this ${computer}. Call it as ollama/${id}; nothing to pull.`
    return { ...plan, already: { shelf: 'models', name: plan.shelf, line } }
  }

  const address = `${ADDRESSES.ollamaRegistry}/v2/${namespace}/${model}`
  const { layers, config } = await manifestOf(id, `${address}/manifests/${tag}`)
  const bytes = layers.reduce((sum, layer) => sum + layer.size, config.size)
  return present({
    ...plan,
    files: layers.map((layer) => ({
      path: layer.mediaType.replace(LAYER_TYPE, '') || 'layer',
      size: layer.size,
      etag: layer.digest,
      here: false,
    })),
    bytes,
    licence: await licenceIn(layers, address),
    fits: bytes < free,
  })
}

/** Undefined when Ollama doesn’t answer. */
async function ollamaHas(id: string): Promise<boolean | undefined> {
  try {
    const response = await reach(`${OLLAMA}/api/tags`, {
      signal: AbortSignal.timeout(LOCAL_WAIT_MS),
    })
    if (!response.ok) return undefined
    const { models } = LOCAL.parse(await response.json())
    const whole = id.includes(':') ? id : `${id}:latest`
    return models.some(({ name, model }) => name === whole || model === whole || name === id)
  } catch {
    return undefined
  }
}

async function manifestOf(id: string, address: string) {
  const response = await reach(address, {
    headers: { accept: MANIFEST_TYPE },
    signal: AbortSignal.timeout(WAIT_MS),
  }).catch((error) => {
    // The library may have sent it elsewhere.
    if (error instanceof TessaryError) throw error
  })
  if (!response || response.status === 404) throw missing(`${id} isn’t in Ollama’s library.`)
  const answer = await readText(response).catch(() => '')
  const manifest = MANIFEST.safeParse(response.ok ? parseJson(answer) : undefined)
  if (manifest.success) return manifest.data
  throw new TessaryError(`Ollama’s library didn’t answer about ${id} (${response.status}).`, {
    detail: answer.slice(0, 300),
    status: 502,
  })
}

/** The first line that says something. */
async function licenceIn(layers: Layer[], address: string): Promise<string | undefined> {
  const layer = layers.find((one) => one.mediaType === LICENCE_TYPE)
  if (!layer?.digest || layer.size >= MOST_LICENCE) return undefined
  const response = await reach(`${address}/blobs/${layer.digest}`, {
    signal: AbortSignal.timeout(LICENCE_WAIT_MS),
  }).catch(() => undefined)
  const licence = response?.ok ? await readText(response, MOST_LICENCE).catch(() => '') : ''
  const line = licence.split('\n').find((one) => one.trim())
  return line?.trim().slice(0, MOST_LINE)
}
