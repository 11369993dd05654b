import { type DrawnTheme, isTheme, parseJson } from '#packages/contracts'
import type { AnswerPage } from '../types/look.ts'

/** The theme that the person’s window wears; null when it can’t be read. */
export async function themeNow(answer: AnswerPage): Promise<DrawnTheme | null> {
  const view = await answer({ method: 'GET', path: '/settings/theme' }).catch(() => undefined)
  const theme = view?.status === 200 && parseJson(Buffer.from(view.body).toString())
  if (!isTheme(theme)) return null
  const { from, look, colours, text, code } = theme
  return { from, look, colours, text, code }
}
