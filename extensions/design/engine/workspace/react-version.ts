import { join } from 'node:path'
import { assetPath } from '#packages/store'
import { recordIn } from './json-file.ts'

/** The React that the app itself draws screens with. */
export function appReact(): string {
  const version = reactIn(assetPath('.'))
  if (!version) throw new Error('the app’s own React can’t be read')
  return version
}

/** The version that a folder has installed; undefined when it has none. */
export function reactIn(folder: string): string | undefined {
  const version = recordIn(join(folder, 'node_modules/react/package.json'))?.version
  return typeof version === 'string' ? version : undefined
}
