import { intoFor } from '../conversions/into-for.ts'
import type {
  ConvertWay,
  FileFacts,
  FileKind,
  OfferedWay,
  SetWays,
  WayGroup,
} from '../types/ways.ts'
import { labelOf } from './formats.ts'
import { kindWaysOf } from './kind-ways.ts'
import { kindWords } from './words.ts'

/** The kinds as they are shown, and the targets of each, the likeliest first. */
const ORDER: [FileKind, string[]][] = [
  ['picture', ['jpeg', 'png', 'webp', 'avif', 'heic', 'gif', 'tiff', 'ico', 'pdf']],
  ['video', ['mp4', 'gif', 'm4a', 'mp3', 'wav']],
  ['sound', ['mp3', 'm4a', 'wav', 'flac', 'ogg']],
  ['document', ['pdf', 'docx', 'md', 'html', 'epub', 'txt', 'rtf']],
  ['model', ['usdz', 'obj', 'stl']],
  ['archive', ['unpack', 'zip', 'tgz', 'tar']],
  ['file', []],
]

/** What several files can become, each by itself or all in one. */
export async function waysOfSet(files: FileFacts[]): Promise<SetWays> {
  const waysOf = waysByLook()
  const groups: WayGroup[] = []
  for (const [kind, targets] of ORDER) {
    const own = files.filter((file) => file.kind === kind)
    if (own.length === 0) continue
    const offers = new Map<string, { way: ConvertWay; paths: string[] }>()
    for (const file of own) {
      for (const way of await waysOf(file)) {
        const offer = offers.get(way.id) ?? { way, paths: [] }
        offer.paths.push(file.path)
        offers.set(way.id, offer)
      }
    }
    groups.push({
      kind,
      label: kindWords(kind, own.length),
      paths: own.map((file) => file.path),
      names: own.map((file) => file.name),
      ways: [...offers.values()]
        .map(({ way, paths }) => offered(way, paths, paths[0]))
        .sort((one, other) => targets.indexOf(one.to) - targets.indexOf(other.to)),
    })
  }
  const pack = packWays(files)
  return { groups, pack, ways: [...groups.flatMap((group) => group.ways), ...pack] }
}

/** Files that look alike to every way are asked about once: a set may have 500. */
function waysByLook() {
  const answers = new Map<string, Promise<ConvertWay[]>>()
  return (file: FileFacts) => {
    const look = [file.kind, file.format, file.pages, file.sound].join()
    const ways = answers.get(look) ?? kindWaysOf(file)
    answers.set(look, ways)
    return ways
  }
}

function packWays(files: FileFacts[]): OfferedWay[] {
  const [first] = files
  if (!first || (files.length === 1 && first.kind === 'archive')) return []
  const paths = files.map((file) => file.path)
  return ['zip', 'tgz'].map((to) => {
    const fn = 'convert.make_archive'
    const way = { fn, to, label: labelOf(to), group: 'Archive', options: [], media: false } as const
    return offered(
      { ...way, id: `${fn} ${to} together`, options: [], pack: true },
      paths,
      first.path,
    )
  })
}

function offered(way: ConvertWay, paths: string[], source = ''): OfferedWay {
  const into = {
    library: intoFor(way, source, 'library'),
    beside: intoFor(way, source, 'beside'),
  }
  return { ...way, paths, into }
}
