import { extname } from 'node:path'

export const KINDS = ['document', 'picture', 'video', 'sound', 'folder', 'any'] as const
export type Kind = (typeof KINDS)[number]

const ENDINGS: Partial<Record<Kind, string>> = {
  picture: '.png .jpg .jpeg .gif .heic .webp .tiff .bmp .svg',
  video: '.mp4 .mov .m4v .mkv .webm .avi',
  sound: '.mp3 .m4a .wav .aiff .flac .ogg .aac',
  document:
    '.pdf .txt .md .doc .docx .pages .rtf .key .numbers .xlsx .xls .csv .pptx .odt .html .json',
}

const KIND_OF = new Map(
  KINDS.flatMap((kind) =>
    (ENDINGS[kind]?.split(' ') ?? []).map((ending): [string, Kind] => [ending, kind]),
  ),
)

/** What a file is by its name. */
export function kindOf(path: string, isFolder = false): Kind {
  if (isFolder) return 'folder'
  return KIND_OF.get(extname(path).toLowerCase()) ?? 'any'
}
