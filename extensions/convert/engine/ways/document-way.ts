import { notBuilt } from '../state/not-built.ts'

export interface DocumentWay {
  tool: 'pandoc' | 'textutil'
  /** It is printed. */
  pdf: boolean
}

/** Pandoc’s reader and writer of each format. */
export const READER: Record<string, string> = {}
export const WRITER: Record<string, string> = {}

/** What makes one kind of document from another; undefined where nothing does. */
export function documentWay(from: string, to: string): DocumentWay | undefined {
  return notBuilt('documentWay', from, to)
}
