import { mkdirSync } from 'node:fs'
import { basename } from 'node:path'
import { freeName, safeName } from '#packages/os'
import { threed } from './threed.ts'

/** Makes the folder of a new model within 3D and gives its name. */
export function freeFolder(name: string): string {
  const { e, files } = threed()
  const { root } = files
  // Else a folder would take the place of a disk that is unplugged.
  e.store.needWork()
  mkdirSync(root, { recursive: true })
  return basename(freeName(root, safeName(name, 80), 'folder'))
}
