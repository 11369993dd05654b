import { rmSync } from 'node:fs'
import { glob, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { previewPath, proxyPath } from '../state/paths.ts'
import { studio } from '../state/studio.ts'

/** Removes what was made of the file that an item had. */
export function forgetContent(item: string) {
  studio().scenes.del(item)
  rmSync(proxyPath(item), { force: true })
  rmSync(previewPath(item), { force: true })
}

/** Removes its filmstrips and stills, which nobody asks for any more: their names tell their file. */
export async function forgetStrips(item: string) {
  const { previews } = studio().dirs
  for await (const strip of glob(`${item}-strip-*`, { cwd: previews })) {
    await rm(join(previews, strip), { force: true })
  }
}
