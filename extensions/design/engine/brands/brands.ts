import { present } from '#packages/contracts'
import { namesIn } from '../assets/asset-files.ts'
import { readDesign } from '../folder/design-file.ts'
import { dirOf } from '../store/folders.ts'
import { isReact, projectsAll } from '../store/rows.ts'
import { hexOf } from '../system/colours.ts'
import { labelOf } from '../system/token-kinds.ts'
import { readVars } from '../system/tokens.ts'
import { brandsRoot, brandTokens, readBrand } from './kits.ts'

/** A brand kit as it is listed. */
export interface Brand {
  name: string
  colours: BrandColour[]
  fonts: string[]
  icons: string[]
  /** How many. */
  assets: number
  /** The name of the design that it was made from. */
  from?: string
  /** How many designs follow it. */
  designs: number
  at: number
}

/** The colours are "#rrggbb". */
interface BrandColour {
  label: string
  light: string
  dark?: string
}

/** The brand kits, newest first. */
export function brands(): Brand[] {
  const followed = projectsAll()
    .filter(isReact)
    .map((project) => readDesign(dirOf(project)).brand?.name)
  return namesIn(brandsRoot())
    .flatMap((folder) => readBrand(folder) ?? [])
    .map(({ name, from, at, fonts, icons, assets }) =>
      present({
        name,
        colours: brandColours(brandTokens(name)),
        fonts: fonts.map(({ family }) => family),
        icons: icons.sets,
        assets: assets.length,
        from,
        designs: followed.filter((brand) => brand === name).length,
        at,
      }),
    )
    .sort((a, b) => b.at - a.at)
}

function brandColours(css: string): BrandColour[] {
  return readVars(css).flatMap(({ name, light, dark }) => {
    const hex = hexOf(light)
    const darkHex = dark === undefined ? undefined : hexOf(dark)
    return hex ? [present({ label: labelOf(name), light: hex, dark: darkHex })] : []
  })
}
