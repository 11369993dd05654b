import { type PictureChange, pictures, run, sips } from '#packages/media'
import { fileOf } from '../../library/file-of.ts'
import { writeFrame } from '../../reading/write-frame.ts'
import type { LibraryItem } from '../../types/item.ts'
import type { MediaWork } from '../../types/job.ts'
import type { ToolRequest } from '../../types/tool.ts'

/** Crops, turns or resizes a photo. What it needs on the way lies beside `out`. */
export async function changePhoto(
  item: LibraryItem,
  request: Extract<ToolRequest, { tool: 'crop' | 'rotate' | 'resize' }>,
  out: string,
  { signal }: MediaWork,
): Promise<void> {
  const file = fileOf(item)
  const change = changeOf(request)
  try {
    await pictures().write(file, out, change, signal)
  } catch (error) {
    signal?.throwIfAborted()
    const copy = `${out}-read.jpg`
    try {
      if (process.platform === 'darwin') await run(sips(file, copy), { signal })
      else await writeFrame(file, copy, { at: 0, quality: 2 }, { signal })
      await pictures().write(copy, out, change, signal)
    } catch {
      throw error
    }
  }
}

function changeOf(request: Parameters<typeof changePhoto>[1]): PictureChange {
  // A JPEG can’t be transparent.
  const jpeg = { format: 'jpeg', quality: 92, small: true, onto: '#ffffff' } as const
  switch (request.tool) {
    case 'crop':
      return { ...jpeg, crop: request.crop }
    case 'rotate':
      return { ...jpeg, rotate: request.rotate, flip: request.flip }
    case 'resize':
      return { ...jpeg, fit: { width: request.size, height: request.size } }
  }
}
