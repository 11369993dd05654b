import { join } from 'node:path'
import { present } from '#packages/contracts'
import { TOKENS } from '../edits/set-token.ts'
import { readDesign } from '../folder/design-file.ts'
import { textIn } from '../folder/write-changed.ts'
import { labelOf } from '../system/token-kinds.ts'
import { readVars, type TokenVar } from '../system/tokens.ts'
import { brandRev, brandTokens, readBrand } from './kits.ts'

/** How a design stands to the brand kit that it follows. */
export interface BrandLine {
  name: string
  /** The kit changed since the design took it in. */
  changed: boolean
  /** The kit’s tokens that the design has otherwise. */
  diff: { name: string; label: string; was: TokenValues; now: TokenValues }[]
  /** The kit’s families that the design lacks. */
  fonts?: string[]
}

type TokenValues = Partial<Pick<TokenVar, 'light' | 'dark'>>

/** `dir` is the design’s folder. Undefined when it follows none. */
export function brandLine(dir: string): BrandLine | undefined {
  const { brand, fonts = [] } = readDesign(dir)
  const kit = brand && readBrand(brand.name)
  if (!brand || !kit) return undefined
  const { name } = kit
  if (brandRev(brand.name) === brand.rev) return { name, changed: false, diff: [] }

  const own = new Map(readVars(textIn(join(dir, TOKENS)) ?? '').map((token) => [token.name, token]))
  const diff = readVars(brandTokens(brand.name)).flatMap((token) => {
    const was = own.get(token.name)
    if (was && isSame(was, token)) return []
    const { name } = token
    return [{ name, label: labelOf(name), was: valuesOf(was), now: valuesOf(token) }]
  })
  const families = new Set(fonts.map(({ family }) => family))
  const lacking = kit.fonts.map(({ family }) => family).filter((family) => !families.has(family))
  return present({ name, changed: true, diff, fonts: lacking.length > 0 ? lacking : undefined })
}

function isSame(one: TokenVar, other: TokenVar) {
  return one.light === other.light && (one.dark ?? one.light) === (other.dark ?? other.light)
}

function valuesOf({ light, dark }: TokenValues = {}): TokenValues {
  return present({ light, dark })
}
