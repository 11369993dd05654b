import { typeOfFile } from '#packages/os'
import type { FoundRead } from '../types/read.ts'

type FileKind = NonNullable<FoundRead['file']>

const ENDINGS: Record<Exclude<FileKind, 'file'>, string[]> = {
  picture: 'jpg jpeg png gif webp avif svg heic bmp tif tiff'.split(' '),
  video: 'mp4 m4v mov webm mkv avi flv mpg mpeg ogv 3gp wmv ts'.split(' '),
  sound: 'mp3 m4a aac wav flac ogg opus oga aiff aif wma'.split(' '),
}

/** Of videos and sounds. */
export const MEDIA_ENDINGS = [...ENDINGS.video, ...ENDINGS.sound]

/** Endings by the types that servers send, besides those of media. */
const BY_TYPE: Record<string, string> = {
  'application/zip': 'zip',
  'application/epub+zip': 'epub',
  'application/json': 'json',
  'text/plain': 'txt',
  'text/csv': 'csv',
  'image/svg+xml': 'svg',
  'image/tiff': 'tiff',
}

export function fileKind(ext: string): FileKind {
  const kinds = ['picture', 'video', 'sound'] as const
  return kinds.find((kind) => ENDINGS[kind].includes(ext)) ?? 'file'
}

/** The ending of a link’s file, without the dot; nothing for one that is none. */
export function endingIn(link: string): string | undefined {
  const name = URL.parse(link)?.pathname.split('/').at(-1) ?? ''
  return /[^.]\.([a-z0-9]{1,8})$/i.exec(name)?.[1]?.toLowerCase()
}

/** The ending that fits a type as servers send it. */
export function endingFor(type: string): string | undefined {
  const plain = type.split(';', 1)[0]?.trim().toLowerCase() ?? ''
  const endings = [...Object.values(ENDINGS).flat(), 'pdf']
  return BY_TYPE[plain] ?? endings.find((ext) => typeOfFile(`a.${ext}`) === plain)
}
