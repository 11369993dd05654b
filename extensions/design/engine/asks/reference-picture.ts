import { copyFileSync, mkdirSync } from 'node:fs'
import { basename, extname, join } from 'node:path'
import { badInput } from '#packages/contracts'
import { makeId } from '#packages/store'
import { isFile } from '../about/paths.ts'
import { sizeOfFile } from '../assets/asset-size.ts'
import { oneLine } from '../life/one-line.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'
import type { RefFrame } from '../types/rows.ts'

const PICTURE = /\.(?:png|jpe?g|webp|gif)$/i
const MOST_NAME = 60

/** Throws when there is no picture at that path that a screen can be drawn from. */
export function needPicture(path: string) {
  if (PICTURE.test(path) && isFile(path)) return
  throw badInput('That picture isn’t here.', { fix: 'Add a PNG or JPEG with the clip.' })
}

/** Copies a picture into the design and lists it there, to draw a screen from. */
export function addReference(project: DesignProject, path: string): RefFrame {
  const { e, refs } = design()
  const id = makeId('rf')
  const file = `refs/${id}${extname(path).toLowerCase()}`
  mkdirSync(join(dirOf(project), 'refs'), { recursive: true })
  copyFileSync(path, join(dirOf(project), file))
  const { w, h } = sizeOfFile(path) ?? { w: 1440, h: 960 }
  const from = 'picture'
  const at = e.store.now()
  return refs.put({
    id,
    project: project.id,
    name: nameFromPath(path),
    from,
    file,
    w,
    h,
    comments: [],
    at,
  })
}

/** What is pasted or dropped gets some letters at the end of its name, which say nothing. */
function nameFromPath(path: string) {
  const words = basename(path, extname(path))
    .replace(/-[a-z0-9]{6,10}$/, '')
    .replace(/[-_]+/g, ' ')
  return oneLine(words, MOST_NAME).trim() || 'Picture'
}
