import { count, upperFirst } from '#packages/contracts'
import type { FileKind, SetWays, WayGroup } from '../types/ways.ts'

const WORDS: Record<FileKind, [one: string, noun: string]> = {
  picture: ['a picture', 'picture'],
  video: ['a video', 'video'],
  sound: ['a sound', 'sound'],
  document: ['a document', 'document'],
  model: ['a 3D file', '3D file'],
  archive: ['an archive', 'archive'],
  file: ['a file', 'file'],
}

/** "3 pictures", "a video". */
export function kindWords(kind: FileKind, howMany: number): string {
  const [one, noun] = WORDS[kind]
  return howMany === 1 ? one : count(howMany, noun)
}

/** What the files can become, as one sentence for `convert.list_ways`. */
export function waysLine({ groups, pack }: SetWays): string {
  const files = groups.reduce((sum, group) => sum + group.paths.length, 0)
  const lines = groups.map((group) => groupLine(group, files))
  if (pack.length > 0) {
    const all = files === 1 ? 'it' : `all ${files}`
    lines.push(`${all} can be packed as a ZIP or a TAR.GZ`)
  }
  const line = lines.join('; ')
  // A file’s own name stays as it is.
  return files === 1 ? line : upperFirst(line)
}

function groupLine({ kind, label, names, ways }: WayGroup, files: number) {
  const [name = ''] = names
  const one = files === 1 ? name : `${kindWords(kind, 1)} (${name})`
  const subject = names.length === 1 ? one : label
  if (ways.length === 0) return `${subject} can only be packed`
  return `${subject} can become ${ways.map((way) => way.label).join(', ')}`
}
