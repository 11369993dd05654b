import { join } from 'node:path'
import { pictures, run, sips } from '#packages/media'
import { makePreview } from '../reading/thumb.ts'

/**
 * An item’s picture as a JPEG that models take. What a Mac must make for it goes into `folder`; `file`
 * is absolute.
 */
export async function webImage(file: string, item: string, folder: string): Promise<string> {
  try {
    return await makePreview(file, item)
  } catch (error) {
    if (process.platform !== 'darwin') throw error
    // It reads kinds of pictures that nothing else does.
    const converted = join(folder, `sips-${item}.jpg`)
    await run(sips(file, converted))
    const out = join(folder, `in-${item}.jpg`)
    const fit = { width: 2048, height: 2048 }
    await pictures().write(converted, out, { fit, format: 'jpeg', quality: 88 })
    return out
  }
}
