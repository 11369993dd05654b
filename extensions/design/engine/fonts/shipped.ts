import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { assetPath } from '#packages/store'
import type { FontFace, FontFamily } from '../types/folder.ts'

export interface ShippedFamily {
  family: string
  role: NonNullable<FontFamily['role']>
  faces: FontFace[]
}

/** Made by `scripts/shipped-fonts.ts`. */
const FOLDER = 'extensions/design/engine/fonts/shipped'

/** The families that come with Design. */
export function shipped(): ShippedFamily[] {
  return JSON.parse(readFileSync(assetPath(`${FOLDER}/families.json`), 'utf8'))
}

export function shippedOf(name: string): ShippedFamily | undefined {
  return shipped().find(({ family }) => sameName(family, name))
}

/** The path of a shipped font file; undefined for any other name. */
export function shippedFile(name: string): string | undefined {
  if (!/^[\w.-]+\.woff2$/.test(name)) return undefined
  const file = join(assetPath(FOLDER), name)
  return existsSync(file) ? file : undefined
}

/** CSS takes "inter" and "Inter" for one family. */
export function sameName(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase()
}
