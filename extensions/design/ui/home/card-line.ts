import { count } from '#packages/contracts'
import type { DesignSummary } from '../../engine/types/views.ts'

type Told = Pick<DesignSummary, 'kind' | 'screens' | 'variations' | 'drawing' | 'from'>

/** What a design holds, under its card. */
export function cardLine({ kind, screens, variations = 0, drawing, from }: Told): string {
  const many = kind === 'svg' ? variations : screens
  const what = many > 0 ? count(many, kind === 'svg' ? 'variation' : 'screen') : undefined
  if (drawing) return what ? `${what} · drawing` : 'drawing'
  return what ?? (kind !== 'svg' && from === 'figma' ? 'Pictures from Figma' : 'Nothing yet')
}
