import type { RenderedScreen, RenderOptions } from '../types/rendering.ts'

/**
 * One screen of a design as a whole page without scripts. A screen that doesn’t build, start or
 * draw throws nothing: its page then shows why.
 */
export async function renderScreen(
  _dir: string,
  _screen: string,
  _options: RenderOptions = {},
): Promise<RenderedScreen> {
  throw new Error('not here yet')
}
