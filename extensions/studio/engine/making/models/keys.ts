import { bucketIn, bucketOf } from '#packages/bucket'
import { perEngine } from '#packages/engine'
import { studio } from '../../state/studio.ts'
import type { UploadsConfig } from '../types/media.ts'

interface Keys {
  openrouter?: string
  runware?: string
  elevenlabs?: string
  uploads?: UploadsConfig
}

/** As last read: the keychain answers later, and prices are told at once. */
const keys = perEngine((): Keys => ({}))

/** Reads the keys and the person’s bucket anew. To be called before whatever depends on one. */
export async function loadKeys(): Promise<void> {
  const { models, hooks } = studio().e
  const [openrouter, runware, elevenlabs, uploads] = await Promise.all([
    orNone(models.keys.get('openrouter')),
    orNone(models.keys.get('runware')),
    orNone(hooks.connections?.key('elevenlabs')),
    orNone(readBucket()),
  ])
  Object.assign(keys(), { openrouter, runware, elevenlabs, uploads })
}

/** A key that can’t be read counts as none. */
function orNone<Value>(reading: Promise<Value> | undefined): Promise<Value | undefined> {
  return Promise.resolve(reading).catch(() => undefined)
}

async function readBucket(): Promise<UploadsConfig | undefined> {
  const bucket = bucketIn(process.env) ?? (await connectedBucket())
  if (!bucket) return undefined
  const { S3_PREFIX, S3_TTL_SECONDS } = process.env
  const prefix = (S3_PREFIX || 'the-tessary/').replace(/^\/+/, '')
  return { ...bucket, prefix, ttlSeconds: Number(S3_TTL_SECONDS) || 7200 }
}

async function connectedBucket() {
  const { connections } = studio().e.hooks
  if (!connections?.accounts('bucket')?.length) return undefined
  return bucketOf(await connections.fields('bucket'), await connections.key('bucket'))
}

/** OpenRouter’s. */
export function aiKey(): string | undefined {
  return keys().openrouter
}

export function runwareKey(): string | undefined {
  return keys().runware
}

export function elevenKey(): string | undefined {
  return keys().elevenlabs
}

/** Where clips and sounds are uploaded. */
export function uploadsConfig(): UploadsConfig | undefined {
  return keys().uploads
}
