import { basename, extname } from 'node:path'
import type { FileKind } from '../types/ways.ts'

/*
 * Formats are file endings, with one word for those that mean the same.
 */

export const PICTURE_TO = [
  'png',
  'jpeg',
  'webp',
  'avif',
  'tiff',
  'gif',
  'heic',
  'ico',
  'pdf',
] as const
export const VIDEO_TO = ['mp4', 'gif'] as const
export const SOUND_TO = ['mp3', 'm4a', 'wav', 'flac', 'ogg'] as const
export const DOCUMENT_TO = ['md', 'docx', 'html', 'epub', 'txt', 'rtf', 'pdf'] as const
export const MODEL_TO = ['usdz', 'obj', 'stl'] as const
export const REPACK = ['zip', 'tgz', 'tar'] as const
export const ARCHIVE_TO = [...REPACK, 'unpack'] as const

export type PictureTo = (typeof PICTURE_TO)[number]
export type VideoTo = (typeof VIDEO_TO)[number]
export type SoundTo = (typeof SOUND_TO)[number]
export type DocumentTo = (typeof DOCUMENT_TO)[number]
export type ModelTo = (typeof MODEL_TO)[number]
export type ArchiveTo = (typeof ARCHIVE_TO)[number]

/** What the pictures’ process reads and writes. */
export const IMAGING_IN = ['png', 'jpeg', 'webp', 'avif', 'tiff', 'gif', 'svg']
export const IMAGING_OUT = ['png', 'jpeg', 'webp', 'avif', 'tiff', 'gif']
/** Only a Mac’s own converter writes these. */
export const SIPS = ['heic']
/** Only ImageMagick reads or writes these. */
export const ODD = ['psd', 'bmp', 'ico']

const KINDS: [FileKind, string[]][] = [
  ['picture', [...IMAGING_IN, ...SIPS, ...ODD]],
  ['video', ['mp4', 'm4v', 'mov', 'mkv', 'webm', 'avi']],
  ['sound', ['mp3', 'm4a', 'aac', 'wav', 'flac', 'ogg', 'opus', 'aiff']],
  ['document', ['md', 'docx', 'html', 'epub', 'txt', 'rtf', 'odt', 'rst', 'tex', 'org']],
  ['model', ['glb']],
  ['archive', [...REPACK]],
]

// Maps, since a file’s name may end in ".constructor".
const SAME = new Map([
  ['jpg', 'jpeg'],
  ['jpe', 'jpeg'],
  ['tif', 'tiff'],
  ['htm', 'html'],
  ['heif', 'heic'],
  ['hif', 'heic'],
  ['markdown', 'md'],
  ['text', 'txt'],
  ['aif', 'aiff'],
])

/** Where the format in capitals isn’t what people call it. */
const LABELS = new Map([
  ['jpeg', 'JPEG'],
  ['webp', 'WebP'],
  ['md', 'Markdown'],
  ['docx', 'Word'],
  ['txt', 'plain text'],
  ['tgz', 'TAR.GZ'],
  ['tex', 'LaTeX'],
  ['folder', 'folder'],
  ['unpack', 'a folder'],
  ['', 'file'],
])

const ENDINGS: Record<string, string> = { jpeg: 'jpg', tgz: 'tar.gz' }

/** "jpeg" for Photo.JPG; empty for a name without an ending. */
export function formatOf(path: string): string {
  const name = basename(path).toLowerCase()
  if (name.endsWith('.tar.gz')) return 'tgz'
  const ending = extname(name).slice(1)
  return SAME.get(ending) ?? ending
}

/** By the file’s name. Facts tell a folder, which is a “file”. */
export function kindOf(path: string): FileKind {
  const format = formatOf(path)
  return KINDS.find(([, formats]) => formats.includes(format))?.[0] ?? 'file'
}

export function isArchive(format: string): boolean {
  return REPACK.some((archive) => archive === format)
}

/** What people call a format or a target. */
export function labelOf(format: string): string {
  return LABELS.get(format) ?? format.toUpperCase()
}

/** The ending that a target’s file gets, without the dot. */
export function extFor(target: string): string {
  return ENDINGS[target] ?? target
}

/** A name without its ending: "backup" for backup.tar.gz. */
export function stemOf(path: string): string {
  const name = basename(path)
  return formatOf(name) === 'tgz'
    ? name.replace(/\.(tar\.gz|tgz)$/i, '')
    : name.slice(0, name.length - extname(name).length)
}
