import { type DrawnTheme, openFont } from '#packages/contracts'
import { source } from '../../api/door.ts'
import type { FontFile } from './messages.ts'

/** The files of a theme’s open fonts, for a page that may get none itself. */
export async function themeFonts({ text, code }: DrawnTheme): Promise<FontFile[]> {
  const fonts = [
    { font: text.font, kind: 'text' },
    { font: code.font, kind: 'code' },
  ] as const
  const files = fonts.flatMap(({ font: value, kind }) => {
    const font =
      typeof value !== 'string' && value.from === 'fetched' && openFont(value.family, kind)
    if (!font) return []
    const { id, family, weights } = font
    return font.files.map(async ({ name, style }) => {
      const response = await fetch(
        source(`/settings/fonts/${id}/${encodeURIComponent(name)}`) ?? '',
      )
      if (!response.ok) throw new Error(`no ${name} yet`)
      return { family, style, weight: weights.join(' '), data: await response.arrayBuffer() }
    })
  })
  const all = await Promise.allSettled(files)
  return all.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []))
}
