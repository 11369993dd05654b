import type { RenderOptions } from '../types/rendering.ts'

export interface PlayOptions extends RenderOptions {
  /** Marks each script that the page may run. */
  nonce: string
  /** A script that runs last: `BRIDGE`. */
  bridge: string
}

/** A screen that runs in the window’s frame. `error` tells why it didn’t build. */
export async function playPage(
  _dir: string,
  _screen: string,
  _options: PlayOptions,
): Promise<{ html: string; error?: string }> {
  throw new Error('not here yet')
}
