import type { TargetId } from '#packages/parts/src/design/devices.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'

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

/** Pictures of what was picked, one taking at a time for each design. */
export function buildPictures(
  _project: DesignProject,
  _pick: BuildPick = {},
): Promise<BuildPicture[]> {
  throw new Error('not here yet')
}
