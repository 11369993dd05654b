import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { messageOf, missing, present } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import type { TargetId } from '#packages/parts/src/design/devices.ts'
import { handModels } from '../assets/handed-models.ts'
import { textIn, writeChanged } from '../folder/write-changed.ts'
import { removeIn } from '../git/paths.ts'
import { screenShot } from '../pictures/screens.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'
import { chosen, type ScreenOn } from './choice.ts'
import { cutPng } from './cut-png.ts'

/** How many of a brief’s pictures go with it; the others are named by their paths. */
export const ATTACHED = 20

/** Where they lie in a design’s folder, with the 3D models that its screens show. */
export const BUILD_DIR = '.design/build'

/** A picture of a screen on a target, or one part of a tall one. */
export interface BuildPicture {
  /** From 1, in the order that the brief names them. */
  n: number
  screen: string
  name: string
  target: TargetId
  part?: { k: number; of: number }
  /** Absolute. */
  file: string
  /** From the design’s folder on. */
  rel: string
  /** Changes with the picture. */
  hash: string
}

/** By design: the end of its latest taking. */
const takings = perEngine(() => new Map<string, Promise<unknown>>())

/** Pictures of what was picked, one taking at a time for each design, since each empties the folder. */
export function buildPictures(
  project: DesignProject,
  pick: BuildPick = {},
): Promise<BuildPicture[]> {
  const all = takings()
  const before = all.get(project.id) ?? Promise.resolve()
  const pictures = before.then(() => takePictures(project, pick))
  const end = pictures
    .catch(() => {})
    .then(() => {
      if (all.get(project.id) === end) all.delete(project.id)
    })
  all.set(project.id, end)
  return pictures
}

async function takePictures(project: DesignProject, pick: BuildPick): Promise<BuildPicture[]> {
  const dir = dirOf(project)
  // It may have been deleted while it waited, and mustn’t come back as an empty folder.
  if (!existsSync(dir)) throw missing('That design isn’t here any more.')
  const folder = join(dir, BUILD_DIR)
  const { targets, screens } = chosen(project, pick)
  removeIn(dir, BUILD_DIR)
  mkdirSync(folder, { recursive: true })
  keepOutOfVersions(dir)
  await handModels(dir, folder)

  const views = targets.flatMap((target) =>
    screens
      .filter((screen) => screen.targets.includes(target))
      .map((screen) => ({ screen, target })),
  )
  const shots = await Promise.all(
    views.map(({ screen, target }) => screenPicture(project, screen, target)),
  )
  const pictures: BuildPicture[] = []
  for (const [at, { screen, target }] of views.entries()) {
    const shot = shots[at]
    // One after the other: each tall picture takes 70 MB while it is cut.
    const parts = shot ? await cutPng(shot.png) : []
    for (const [k, png] of parts.entries()) {
      const n = pictures.length + 1
      const rel = `${BUILD_DIR}/${n}-${screen.id}-${target}.png`
      writeFileSync(join(dir, rel), png)
      pictures.push(
        present<BuildPicture>({
          n,
          screen: screen.id,
          name: screen.name,
          target,
          part: parts.length > 1 ? { k: k + 1, of: parts.length } : undefined,
          file: join(dir, rel),
          rel,
          hash: createHash('sha1').update(png).digest('hex').slice(0, 12),
        }),
      )
    }
  }
  return pictures
}

/** One that can’t be taken leaves the others: the brief names only those that are there. */
async function screenPicture(project: DesignProject, { id, name }: ScreenOn, target: TargetId) {
  try {
    return await screenShot(project, id, { target, theme: 'light', title: name })
  } catch (error) {
    const detail = { screen: id, target, err: messageOf(error) }
    design().e.log('design: a build picture failed', detail)
    return undefined
  }
}

function keepOutOfVersions(dir: string) {
  const file = join(dir, '.gitignore')
  const text = textIn(file) ?? ''
  if (/^\/?\.design\/?\s*$/m.test(text)) return
  const gap = text && !text.endsWith('\n') ? '\n' : ''
  writeChanged(file, `${text}${gap}.design/\n`)
}
