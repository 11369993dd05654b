import { present } from '#packages/contracts'
import { hasChrome } from '#packages/engine'
import { firstPull } from '../documents/pandoc-line.ts'
import { modelCan } from '../makers/model.ts'
import { soundCan } from '../makers/sound-can.ts'
import type { ConvertWay, FileFacts, FileKind } from '../types/ways.ts'
import { documentWay } from './document-way.ts'
import {
  DOCUMENT_TO,
  labelOf,
  MODEL_TO,
  PICTURE_TO,
  REPACK,
  SOUND_TO,
  type SoundTo,
  VIDEO_TO,
} from './formats.ts'
import { hasFfmpeg } from './media-tool.ts'
import { pictureWay } from './picture-way.ts'

/** What a video’s sound is offered as, and what people should know of each. */
const SOUND_OF_VIDEO: [SoundTo, string][] = [
  ['m4a', 'small and clear'],
  ['mp3', 'plays everywhere'],
  ['wav', 'nothing lost, large'],
]

const WAYS: Record<FileKind, (facts: FileFacts) => ConvertWay[] | Promise<ConvertWay[]>> = {
  picture: pictureWays,
  video: videoWays,
  sound: soundWays,
  document: documentWays,
  model: modelWays,
  archive: archiveWays,
  file: () => [],
}

/** What one file can become on this computer. */
export async function kindWaysOf(facts: FileFacts): Promise<ConvertWay[]> {
  return WAYS[facts.kind](facts)
}

async function pictureWays({ format, pages }: FileFacts) {
  const ways: ConvertWay[] = []
  for (const to of PICTURE_TO) {
    const program = await pictureWay(format, to, pages)
    if (!program) continue
    const isMedia = to !== 'ico' && to !== 'pdf'
    ways.push(
      way('convert.make_picture', to, 'Picture', {
        options: isMedia ? ['size'] : [],
        media: isMedia,
        by: program === 'magick' ? 'ImageMagick' : undefined,
        sub: to === 'pdf' ? `Every page, ${pages} of them` : undefined,
      }),
    )
  }
  return ways
}

async function videoWays({ format, sound }: FileFacts) {
  if (!hasFfmpeg()) return []
  const ways = VIDEO_TO.filter((to) => to !== format).map((to) =>
    way('convert.make_video', to, 'Video', {
      options: ['size', 'trim'],
      media: true,
      sub: to === 'gif' ? 'Moves, no sound' : undefined,
    }),
  )
  if (sound === false) return ways
  for (const [to, about] of SOUND_OF_VIDEO) {
    if (await soundCan(to)) ways.push(soundWay(to, `Just the sound · ${about}`))
  }
  return ways
}

async function soundWays({ format }: FileFacts) {
  if (!hasFfmpeg()) return []
  const ways: ConvertWay[] = []
  for (const to of SOUND_TO) if (to !== format && (await soundCan(to))) ways.push(soundWay(to))
  return ways
}

function soundWay(to: SoundTo, sub?: string) {
  return way('convert.make_sound', to, 'Sound', { options: ['trim'], media: true, sub })
}

function documentWays({ format }: FileFacts) {
  return DOCUMENT_TO.flatMap((to) => {
    const program = documentWay(format, to)
    if (!program) return []
    return way('convert.make_document', to, 'Document', {
      options: program.pdf ? ['page'] : [],
      first: program.tool === 'pandoc' ? firstPull() : undefined,
    })
  })
}

function modelWays() {
  if (!hasChrome() || !modelCan()) return []
  return MODEL_TO.map((to) => way('convert.make_model', to, '3D'))
}

function archiveWays({ format }: FileFacts) {
  const others = REPACK.filter((to) => to !== format)
  return [...others, 'unpack'].map((to) => way('convert.make_archive', to, 'Archive'))
}

function way(
  fn: string,
  to: string,
  group: ConvertWay['group'],
  more: Partial<ConvertWay> = {},
): ConvertWay {
  const plain = { id: `${fn} ${to}`, fn, to, label: labelOf(to), group, options: [], media: false }
  return present({ ...plain, ...more })
}
