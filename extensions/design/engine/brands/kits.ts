import { createHash } from 'node:crypto'
import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, parseJson, present } from '#packages/contracts'
import { isPlainName, namesIn } from '../assets/asset-files.ts'
import { KIT_POSTERS } from '../assets/copy-posters.ts'
import { familiesFrom, recordsWith } from '../folder/design-file.ts'
import { ownFile } from '../folder/own-file.ts'
import { root } from '../store/folders.ts'
import type { AssetRecord, FontFamily } from '../types/folder.ts'

/*
 * A brand kit is a folder beside the designs: colours and type, fonts, icons and assets, apart from
 * any one design. People may change it by hand, and copy it from elsewhere.
 */

/** A kit’s `brand.json`. */
export interface BrandKit {
  name: string
  made: 'Design'
  /** The name of the design that it was made from. */
  from?: string
  at: number
  fonts: FontFamily[]
  icons: { sets: string[] }
  assets: AssetRecord[]
}

/** What a kit holds beside its tokens and description. */
export const KIT_FOLDERS = ['fonts', 'icons', 'assets', KIT_POSTERS] as const

const MOST_NAME = 60

export function brandsRoot(): string {
  return join(root(), 'Brands')
}

export function brandDir(name: string): string {
  return join(brandsRoot(), safeName(name))
}

/** A kit’s name, which is its folder’s too. Empty when nothing is left of it. */
export function safeName(name: string): string {
  const plain = name.replace(/[/\\:*?"<>|\p{Cc}]/gu, ' ').replace(/\s+/g, ' ')
  // A leading dot hides a folder, and ".." is that of all designs.
  const visible = plain.replace(/^[\s.]+/, '')
  return [...visible].slice(0, MOST_NAME).join('').trim()
}

/** Undefined when there is no such kit, or none that can be read. */
export function readBrand(name: string): BrandKit | undefined {
  return safeName(name) ? kitIn(brandDir(name), name) : undefined
}

function kitIn(dir: string, name: string): BrandKit | undefined {
  const file = recordInKit(join(dir, 'brand.json'))
  if (!file) return undefined
  const { from, at, fonts, icons, assets } = file
  const sets = isRecord(icons) && Array.isArray(icons.sets) ? icons.sets : ['lucide']
  return present<BrandKit>({
    name: nameIn(file, name),
    made: 'Design',
    from: typeof from === 'string' ? from : undefined,
    at: typeof at === 'number' ? at : 0,
    fonts: familiesFrom(fonts),
    icons: { sets: sets.filter((set) => typeof set === 'string') },
    assets: recordsWith<AssetRecord>('file', assets).filter(({ file }) => isPlainName(file)),
  })
}

/** Twelve letters and digits that change with what a design takes in from the kit. */
export function brandRev(name: string): string {
  return revIn(brandDir(name))
}

/** The same of a kit that lies elsewhere. */
export function revIn(dir: string): string {
  const { fonts = [], icons = {}, assets = [] } = kitIn(dir, '') ?? {}
  const hash = createHash('sha1')
  hash.update(kitTokens(dir))
  const assetFacts = assets.map(({ file, name, about }) => [file, name, about ?? null])
  hash.update(JSON.stringify({ fonts, icons, assets: assetFacts }))
  for (const folder of KIT_FOLDERS) {
    for (const entry of namesIn(join(dir, folder))) {
      const size = statSync(join(dir, folder, entry), { throwIfNoEntry: false })?.size ?? 0
      hash.update(`${folder}${entry}${size}`)
    }
  }
  return hash.digest('hex').slice(0, 12)
}

/** The kit’s sheet of tokens; empty when it has none that can be read. */
export function brandTokens(name: string): string {
  return kitTokens(brandDir(name))
}

function kitTokens(dir: string) {
  const file = ownFile(dir, 'tokens.css')
  return file ? kitText(file) : ''
}

/** A kit is found by its folder’s name, which whoever copied it may have changed. */
function nameIn({ name }: Record<string, unknown>, folder: string) {
  const isFolders =
    typeof name === 'string' && safeName(name).toLowerCase() === safeName(folder).toLowerCase()
  return isFolders ? name : folder
}

function recordInKit(file: string): Record<string, unknown> | undefined {
  const value = parseJson(kitText(file))
  return isRecord(value) ? value : undefined
}

/** What lies among the kits may be anything: empty when it can’t be read. */
function kitText(file: string) {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return ''
  }
}
