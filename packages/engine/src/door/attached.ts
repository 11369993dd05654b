import { badInput, TessaryError } from '#packages/contracts'
import { safeName } from '#packages/os'
import type { Store } from '#packages/store'
import { keepAttachedFile } from '../attached-files.ts'

const ATTACHED_MOST = 25_000_000
const LONGEST_NAME = 80

const EXT_OF: Record<string, string> = {
  'image/png': '.png',
  'image/jpeg': '.jpg',
  'image/gif': '.gif',
  'image/webp': '.webp',
  'text/plain': '.txt',
  'application/pdf': '.pdf',
}

/**
 * Writes what was pasted into the window, a base64 data URL, to a file that a chat can name. Such a URL can have 33 million letters, so no pattern goes over more than its head.
 */
export async function keepAttached(
  store: Store,
  { data, name }: { data?: unknown; name?: unknown },
): Promise<{ path: string; name: string }> {
  const { type, bytes } = readDataUrl(data)
  if (bytes.length > ATTACHED_MOST) {
    throw new TessaryError('That file is too big to attach this way.', {
      fix: 'Attach it with From your Mac… instead.',
      status: 413,
    })
  }
  const called = nameFor(typeof name === 'string' ? name : '', type)
  return { path: await keepAttachedFile(store, called, bytes), name: called }
}

function readDataUrl(data: unknown) {
  const comma = typeof data === 'string' ? data.indexOf(',') : -1
  const head = typeof data === 'string' ? data.slice(0, Math.max(comma, 0)) : ''
  const [, type] = head.match(/^data:([^;]+)(?:;[^;]*)*;base64$/) ?? []
  // Some programs break base64 into lines.
  const text = type ? (data as string).slice(comma + 1).replace(/\s+/g, '') : ''
  const bytes = Buffer.from(text, 'base64')
  // Other letters are passed over and leave fewer bytes, or one letter more than base64 can have.
  const isWhole = bytes.length === Buffer.byteLength(text, 'base64') && text.length % 4 !== 1
  if (!type || bytes.length === 0 || !isWhole) throw badInput('Nothing came with it.')
  return { type, bytes }
}

/** Its own name and ending, where it has them; an ending is a dot with letters or digits. */
function nameFor(name: string, type: string) {
  const [own = ''] = name.match(/\.[a-z0-9]{1,20}$/i) ?? []
  const stem = name.slice(0, name.length - own.length)
  const usual = type.startsWith('image/') ? 'Pasted picture' : 'Attached file'
  return safeName(stem || usual, LONGEST_NAME) + (own.toLowerCase() || (EXT_OF[type] ?? ''))
}
