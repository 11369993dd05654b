import { present, readUpdateFeed, scalar } from '#packages/contracts'
import type { FeedFile, SignedFeed } from './types.ts'

/** What the feed says of its files besides its head. Undefined when anything of them is missing. */
export function readFeedFiles(text: string): SignedFeed | undefined {
  const head = readUpdateFeed(text)
  if (!head) return undefined
  const top = new Map<string, string>()
  const files: Partial<FeedFile>[] = []
  let inFiles = false

  for (const line of text.split(/\r?\n/)) {
    const [, key, value = ''] = /^(\w+):(?:\s+(.*))?$/.exec(line) ?? []
    if (key) {
      inFiles = key === 'files'
      top.set(key, scalar(value))
      continue
    }
    const [, dash, name, told = ''] = /^\s*(-\s+)?(\w+):(?:\s+(.*))?$/.exec(line) ?? []
    if (!inFiles || !name) continue
    if (dash) files.push({})
    const file = files.at(-1)
    if (!file) return undefined
    if (name === 'url' || name === 'sha512') file[name] = scalar(told)
    if (name === 'size') file.size = /^\d+$/.test(scalar(told)) ? Number(scalar(told)) : Number.NaN
  }

  if (!files.every(isWhole)) return undefined
  const { version } = head
  return present({ version, files, path: top.get('path'), sha512: top.get('sha512') })
}

function isWhole(file: Partial<FeedFile>): file is FeedFile {
  return Boolean(file.url && file.sha512) && Number.isSafeInteger(file.size)
}
