import { join } from 'node:path'
import type { Platform } from './platform/types.ts'

/**
 * Where a window’s page stands. The shell serves it by a scheme of its own: pages from the disk could
 * reach each other, and whoever gets into the window’s page holds the door’s token.
 */
export const SCREENS = { scheme: 'tessary-window', page: 'tessary-window://screens/index.html' }

/**
 * Where the shell finds what it starts and shows. The packed app has the tree of a checkout in its
 * resources folder, so the engine finds its own files by the same ways.
 */
export function placesOf({ packaged, paths }: Pick<Platform, 'packaged' | 'paths'>) {
  const root = packaged ? paths.resources : join(paths.shell, '..')
  const builds = join(root, '.cache/build')
  return {
    root,
    engine: join(builds, 'engine/engine.js'),
    /** The program that runs installed extensions. */
    child: join(root, 'packages/extension-sdk/src/child.ts'),
    /** The window’s files; the start page is index.html. */
    screens: packaged ? join(paths.shell, 'ui') : join(builds, 'window'),
    /** The bridge, as one CommonJS file. */
    preload: join(packaged ? paths.shell : join(builds, 'shell'), 'preload.cjs'),
    /** Only a packed app brings tools. */
    tools: packaged ? join(paths.resources, 'tools') : undefined,
  }
}
