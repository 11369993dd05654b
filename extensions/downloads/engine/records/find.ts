import { existsSync } from 'node:fs'
import { downloads } from '../state/downloads.ts'
import type { DownloadRecord } from '../types/record.ts'

/** The downloads of the same thing, in any state, the newest first. */
export function savesOf(key: string): DownloadRecord[] {
  return downloads().rows.find('key = ?', [key], 'at desc')
}

/** The first file that is still there of a saved download. */
export function savedFile({ state, files }: DownloadRecord): string | undefined {
  return state === 'done' ? files.find((file) => existsSync(file)) : undefined
}
