import { readFileSync } from 'node:fs'
import { assetPath } from '#packages/store'

/** The language as a model that writes programs reads it. */
export function reference(): string {
  return readFileSync(assetPath('packages/workflow/src/language/reference.md'), 'utf8')
}
