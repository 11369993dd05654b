import type { Place } from './conversion.ts'

/** A folder is a “file”: it can only be packed. */
export type FileKind = 'picture' | 'video' | 'sound' | 'document' | 'model' | 'archive' | 'file'

export interface FileFacts {
  path: string
  name: string
  /** "jpeg", "tgz", "folder"; empty for a name without an ending. */
  format: string
  label: string
  kind: FileKind
  /** 0 for a folder. */
  bytes: number
  /** Pixels as shown, upright. */
  width?: number
  height?: number
  /** Of a TIFF with several. */
  pages?: number
  seconds?: number
  /** Whether a video or sound has any; absent when nobody knows. */
  sound?: boolean
}

/** What the person can set for a way. */
export type WayOption = 'size' | 'trim' | 'page'

/** One offer: a function and what it makes. */
export interface ConvertWay {
  /** One for each function and target. */
  id: string
  fn: string
  to: string
  label: string
  group: 'Picture' | 'Video' | 'Sound' | 'Document' | '3D' | 'Archive'
  options: WayOption[]
  media: boolean
  /** The program that makes it, where people should know. */
  by?: string
  sub?: string
  /** What is fetched before the first time. */
  first?: string
  /** All files go into one. */
  pack?: true
}

/** An offer for these files, and where the results go by each choice of the person. */
export interface OfferedWay extends ConvertWay {
  paths: string[]
  into: { library: Place; beside: Place }
}

/** The files of one kind, and what they can become. */
export interface WayGroup {
  kind: FileKind
  /** "3 pictures". */
  label: string
  paths: string[]
  names: string[]
  ways: OfferedWay[]
}

export interface SetWays {
  groups: WayGroup[]
  pack: OfferedWay[]
  /** Those of the groups, then those that pack. */
  ways: OfferedWay[]
}
