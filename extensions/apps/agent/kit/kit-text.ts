import type { Registry } from '#packages/functions'
import { notBuilt } from '../../engine/not-built.ts'
import { MAKING } from '../../engine/texts.ts'

/** Where whoever makes an extension reads the kit, from the extension’s folder. */
export const KIT_FILE = `${MAKING}/kit.md`

export interface KitOptions {
  /** Reads a file of the app by its path; the app’s own files unless given. */
  read?(path: string): string
  /** What `call` reaches on this computer. */
  reach?: Pick<Registry, 'list'>
}

/** All that is needed to write an extension for this engine, in Markdown. */
export function kitText(options: KitOptions = {}): string {
  return notBuilt('kitText', options)
}
