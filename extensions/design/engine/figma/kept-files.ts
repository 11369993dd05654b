import { perEngine } from '#packages/engine'
import { Clock } from '#packages/store'
import { fileKey } from './links.ts'

/** A Figma file as `figma.file` gives it. */
export interface FigmaFile {
  name: string
  /** Its last change. */
  at: number
  pages: { id: string; name: string; frames: FigmaFrame[] }[]
}

export interface FigmaFrame {
  id: string
  name: string
  x?: number
  y?: number
  w?: number
  h?: number
  /** The name of the section that it sits in. */
  section?: string
}

interface KeptFile {
  file: FigmaFile
  /** When it was read. */
  at: number
}

const TEN_MINUTES = 600_000

/** By key: an import right after the person’s pick of frames reads nothing twice. */
const keptFiles = perEngine(() => new Map<string, KeptFile>())

/** The file behind a link when it was read less than ten minutes ago. */
export function keptFile(link: string): FigmaFile | undefined {
  return keptRead(fileKey(link))?.file
}

export function keptRead(key: string): KeptFile | undefined {
  const lastRead = keptFiles().get(key)
  return lastRead && Clock.now() - lastRead.at < TEN_MINUTES ? lastRead : undefined
}

export function keepFile(link: string, file: FigmaFile) {
  const files = keptFiles()
  for (const key of files.keys()) if (!keptRead(key)) files.delete(key)
  files.set(fileKey(link), { file, at: Clock.now() })
}
