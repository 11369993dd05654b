import { present, TESSARY_THEME, TessaryError, type Theme } from '#packages/contracts'
import { fontsOf } from '../fonts/fonts.ts'
import type { ThemesView } from '../types.ts'
import { catalogue } from './catalogue.ts'
import { cameOf, listed, mine, pickOf, sharedOf } from './using.ts'

export async function themes(): Promise<ThemesView> {
  const [all, fonts] = await Promise.all([catalogue(), fontsOf().here()])
  return present({
    catalogue: all,
    mine: mine(),
    using: themeInUse().id,
    pick: pickOf() ?? null,
    shared: sharedOf().id,
    came: cameOf(),
    fonts,
  })
}

/** The theme in use on this computer. */
export function themeInUse(): Theme {
  return listed(pickOf() ?? sharedOf().id)
}

/** The person’s own theme; throws for the Tessary’s own and for what isn’t there. */
export function own(id: string): Theme {
  if (id !== TESSARY_THEME.id) return listed(id)
  throw new TessaryError('The Tessary’s own is always as it is.', {
    fix: 'Duplicate it to change a copy of it.',
    status: 400,
  })
}
