import type { DesignProject } from '../types/project.ts'
import type { Shot, Theme } from '../types/rendering.ts'
import type { OldPage } from '../types/rows.ts'
import type { FrameName } from './frames.ts'

/** A picture of an SVG file of the design; undefined when there is no such file. */
export async function svgShot(
  _project: DesignProject,
  _file: string,
  _options: { theme?: Theme } = {},
): Promise<Shot | undefined> {
  throw new Error('not here yet')
}

/** A picture of a page of a design from before; undefined when its HTML is gone. */
export async function pageShot(
  _project: DesignProject,
  _page: OldPage,
  _size: FrameName = 'desktop',
): Promise<Shot | undefined> {
  throw new Error('not here yet')
}
