import { lstatSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { glbOfObj } from './glb-of-obj.ts'

/** Paths on this computer. */
export interface ObjFiles {
  obj: string
  mtl?: string
  /** Where the pictures lie that the MTL names. */
  pictures: string
}

/** Only pictures that lie in the folder itself: an MTL may name any path. */
export function glbOfObjFiles({ obj, mtl, pictures }: ObjFiles) {
  return glbOfObj({
    obj: readFileSync(obj, 'utf8'),
    mtl: mtl && readFileSync(mtl, 'utf8'),
    read(name) {
      const path = join(pictures, basename(name.replaceAll('\\', '/')))
      return lstatSync(path, { throwIfNoEntry: false })?.isFile() ? readFileSync(path) : undefined
    },
  })
}
