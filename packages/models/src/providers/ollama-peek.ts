import { statfs } from 'node:fs/promises'
import { homedir, totalmem } from 'node:os'
import { ADDRESSES } from '../addresses.ts'
import { get } from './model-lists.ts'
import type { ProviderContext, PullPeek } from './types.ts'

const WAIT_MS = 10_000
const MANIFEST = 'application/vnd.docker.distribution.manifest.v2+json'
/** What a model needs to run, for each byte of its download. */
const RUNNING = 1.2
/** The part of this computer’s memory that a model may take. */
const ROOM = 0.75
const MOST_SIZES = 6

/** A model before its pull. What can’t be read is unknown: a peek never fails. */
export async function peekAt(
  typed: string,
  ctx: ProviderContext,
  /** Bytes a second, when a pull has told. */
  speed: number | undefined,
): Promise<PullPeek> {
  const [family = '', asked] = typed.trim().split(':')
  const tag = asked || 'latest'
  const own = sizeOf(ctx, family, tag)
  const [bytes, tags, free] = await Promise.all([own, tagsOf(ctx, family), freeSpace()])
  const sizes = await Promise.all(
    tags.map(async (other) => ({
      name: `${family}:${other}`,
      bytes: await (other === tag ? own : sizeOf(ctx, family, other)),
    })),
  )
  const memory = bytes === null ? null : Math.round(bytes * RUNNING)
  const total = totalmem()
  return {
    name: `${family}:${tag}`,
    bytes,
    memory,
    fits: memory === null ? null : memory <= total * ROOM,
    mac: { memory: total, free },
    sizes,
    ...(bytes && speed && { minutes: Math.max(1, Math.round(bytes / speed / 60)) }),
  }
}

async function sizeOf(ctx: ProviderContext, family: string, tag: string) {
  const path = `${encodeURIComponent(family)}/manifests/${encodeURIComponent(tag)}`
  const manifest = await readPage(ctx, `${ADDRESSES.ollamaRegistry}/v2/library/${path}`, MANIFEST)
  try {
    const { layers } = JSON.parse(manifest) as { layers: { size: number }[] }
    return layers.reduce((sum, { size }) => sum + size, 0) || null
  } catch {
    return null
  }
}

/** The other sizes of a family, in the order of its page. Tags with a hyphen are variants. */
async function tagsOf(ctx: ProviderContext, family: string) {
  const url = `${ADDRESSES.ollama}/library/${encodeURIComponent(family)}/tags`
  const page = await readPage(ctx, url, 'text/html')
  const tagPattern = new RegExp(`${RegExp.escape(family)}:([a-z0-9.]+)(?=["<\\s])`, 'g')
  const tags = new Set([...page.matchAll(tagPattern)].map(([, tag = '']) => tag))
  tags.delete('latest')
  return [...tags].slice(0, MOST_SIZES)
}

/** Empty when nothing can be read. */
async function readPage(ctx: ProviderContext, url: string, accept: string) {
  try {
    const response = await get(ctx, url, { name: 'Ollama', headers: { accept }, ms: WAIT_MS })
    return response.ok ? await response.text() : ''
  } catch {
    return ''
  }
}

async function freeSpace() {
  try {
    const { bavail, bsize } = await statfs(homedir())
    return bavail * bsize
  } catch {
    return null
  }
}
