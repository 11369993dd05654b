import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { ADDRESSES } from '#packages/models'
import { dataDir, modelsDir } from '../places/folders.ts'
import { lab } from '../state/lab.ts'
import type { PullFile, PullPlan } from '../types/pulls.ts'

/*
 * The Hugging Face Hub: where it answers, and where its files lie here. Models lie as its own library
 * keeps them, so that programs load them by their names:
 * https://huggingface.co/docs/huggingface_hub/guides/manage-cache
 */

export const HUB = ADDRESSES.huggingface
export const HUB_SITE = HUB.replace('https://', '')

/** The key of the connected account. One that can’t be read counts as none. */
export async function hubKey(): Promise<string | undefined> {
  return lab()
    .e.hooks.connections?.key('huggingface')
    .catch(() => undefined)
}

export function keyHeader(key: string | undefined): Record<string, string> {
  return key ? { authorization: `Bearer ${key}` } : {}
}

/** A model’s folder in the Hub’s cache, from the model shelf, with "/". */
export function hubFolder(id: string): string {
  return `hf/models--${id.replaceAll('/', '--')}`
}

export function blobPath(id: string, { etag }: Pick<PullFile, 'etag'>): string {
  return join(modelsDir(lab().root), hubFolder(id), 'blobs', etag)
}

/** A dataset’s file on the data shelf, where `origin.json` is the Lab’s own. */
export function datasetPath(shelf: string, path: string): string {
  const name = path.toLowerCase() === 'origin.json' ? `kept-${path}` : path
  return join(dataDir(lab().root), shelf, name)
}

/** Whether a file needn’t come down any more. */
export function isHere(
  { kind, id, shelf }: Pick<PullPlan, 'kind' | 'id' | 'shelf'>,
  file: Pick<PullFile, 'path' | 'size' | 'etag'>,
): boolean {
  if (kind === 'model') return existsSync(blobPath(id, file))
  try {
    const there = statSync(datasetPath(shelf, file.path))
    return there.isFile() && there.size === file.size
  } catch {
    return false
  }
}
