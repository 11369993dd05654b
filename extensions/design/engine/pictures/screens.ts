import type { DesignProject } from '../types/project.ts'
import type { RenderOptions, Shot } from '../types/rendering.ts'
import type { FrameName } from './frames.ts'

export interface ScreenShotOptions extends RenderOptions {
  /** Instead of the screen’s own. */
  size?: FrameName
  /** Another folder to take the screen from: an option’s, or one that a draw works in. */
  dir?: string
}

/** A screen’s picture; undefined without Chrome, or when it never drew. */
export async function screenShot(
  _project: DesignProject,
  _screen: string,
  _options: ScreenShotOptions = {},
): Promise<Shot | undefined> {
  throw new Error('not here yet')
}

/** A screen at its exact size, inside its device when `device` is true. */
export async function deviceShot(
  _project: DesignProject,
  _screen: string,
  _options: RenderOptions & { device?: boolean } = {},
): Promise<Shot | undefined> {
  throw new Error('not here yet')
}

/** The PDF is in `png`. */
export async function screenPdf(
  _project: DesignProject,
  _screen: string,
  _options: Omit<RenderOptions, 'state'> = {},
): Promise<Shot | undefined> {
  throw new Error('not here yet')
}
