import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { LINK_BYTES, missing, TessaryError } from '#packages/contracts'
import { typeOfFile } from '#packages/os'
import { isShown } from '../threads/is-shown.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** A file as a phone gets it. */
export interface PhoneFile {
  /** As the phone asked for it. */
  ref: string
  name: string
  type: string
  size: number
  /** In base64. */
  data: string
}

interface FileEntry {
  session: string
  images?: string[]
  files?: string[]
}

/** The file of a thread under a ref such as "<entry>.0": its pictures first, then its files. */
export async function threadFile(n: FeatureState, ref: string): Promise<PhoneFile> {
  const [, id = '', number] = /^(.+)\.(\d+)$/s.exec(ref) ?? []
  const entry = n.e.sessions.entries.get(id) as FileEntry | null
  const session = entry && n.e.sessions.get(entry.session)
  const { images = [], files = [] } = (session && isShown(n, session) && entry) || {}
  const path = [...images, ...files][Number(number)]
  if (!path) throw missing('There is no such file in a thread.')
  return fileAt(ref, path)
}

export async function fileAt(ref: string, path: string): Promise<PhoneFile> {
  const bytes = await readSmall(path)
  if (!bytes) throw missing('That file isn’t on this Mac any more.')
  if (bytes.length > LINK_BYTES) throw fileTooBig()
  const name = basename(path) || 'a file'
  const data = bytes.toString('base64')
  return { ref, name, type: typeOfFile(path), size: bytes.length, data }
}

async function readSmall(path: string): Promise<Buffer | undefined> {
  const file = await stat(path).catch(() => undefined)
  if (!file?.isFile()) return undefined
  if (file.size > LINK_BYTES) throw fileTooBig()
  return readFile(path).catch(() => undefined)
}

function fileTooBig() {
  return new TessaryError('That file is too big for this device. Open it on your computer.', {
    status: 413,
  })
}
