import { bridge, read, request, say } from '#packages/ui'
import type { VariationEntry } from '../../engine/types/views.ts'
import { pathOf } from '../views.ts'

/** Saves a drawing where the person says; a browser’s download does it where there is no picker. */
export async function saveDrawing(design: string, { file }: VariationEntry) {
  if (!bridge.saveFile) return download(design, file)
  const kinds = [{ name: 'SVG', extensions: ['svg'] }]
  const to = await bridge.saveFile({ name: file, kinds })
  if (!to) return
  const path = pathOf(design, 'svg', 'save')
  const { said: line } = await request<{ said: string }>('POST', path, { variation: file, to })
  say({ line })
}

async function download(design: string, file: string) {
  const query = new URLSearchParams({ variation: file })
  const { svg } = await read<{ svg: string }>(`${pathOf(design, 'svg', 'code')}?${query}`)
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }))
  link.download = file
  link.click()
  URL.revokeObjectURL(link.href)
}
