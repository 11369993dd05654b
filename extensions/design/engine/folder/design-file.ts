import { basename, join } from 'node:path'
import { isRecord, parseJson, present } from '#packages/contracts'
import { isTarget, type TargetId, targetsFromOld } from '#packages/parts/src/design/devices.ts'
import { damagedName, writeAtomic } from '#packages/store'
import { tryGit } from '../git/git.ts'
import type {
  AssetRecord,
  DesignFile,
  FontFace,
  FontFamily,
  ScreenEntry,
  ScreenSize,
  ScreenState,
} from '../types/folder.ts'
import { textIn, writeChanged } from './write-changed.ts'

/*
 * `design.json`, the one description of a design’s folder. The person, Code and coding helpers can
 * all write it, so nothing in it is sure to be there.
 */

const FILE = 'design.json'

export const RULES =
  'This folder is a design made in Design. Use its components (src/components) and its colours and type (src/tokens.css); read ../DESIGN.md.'

/** Never fails: a damaged description is read from the last version, a missing one is all defaults. */
export function readDesign(dir: string): DesignFile {
  const file = described(dir)
  const { screens, icons, targets, fonts, assets, direction, lang, brand } = file
  const sets = isRecord(icons) && Array.isArray(icons.sets) ? icons.sets : ['lucide']
  return present<DesignFile>({
    name: typeof file.name === 'string' ? file.name : basename(dir),
    made: 'Design',
    rules: RULES,
    screens: recordsWith<ScreenEntry>('id', screens).map(usableScreen),
    icons: { sets: sets.filter((set) => typeof set === 'string') },
    targets: targetsOf(targets) ?? targetsFromOld(file.target, sizesOf(file.settings)),
    fonts: filled(familiesFrom(fonts)),
    assets: filled(recordsWith<AssetRecord>('file', assets)),
    direction: direction === 'rtl' ? direction : undefined,
    lang: typeof lang === 'string' && lang ? lang : undefined,
    brand: recordsWith<NonNullable<DesignFile['brand']>>('name', [brand]).find(({ name }) => name),
  })
}

/** Answers whether the text differed. */
export function writeDesign(dir: string, design: DesignFile): boolean {
  return writeDescription(dir, inOrder(design))
}

/** The same for a design of any kind. What it replaces is kept when it was damaged. */
export function writeDescription(dir: string, description: object): boolean {
  const file = join(dir, FILE)
  const there = textIn(file)
  if (there !== undefined && !recordFrom(there)) {
    writeAtomic(join(dir, '.design', damagedName(FILE)), there)
  }
  return writeChanged(file, `${JSON.stringify(description, null, 2)}\n`)
}

/** The fields as they are read, so that it makes no difference which of them was set last. */
function inOrder(design: DesignFile): DesignFile {
  const { name, made, rules, screens, icons, targets } = design
  const { fonts, assets, direction, lang, brand } = design
  return { name, made, rules, screens, icons, targets, fonts, assets, direction, lang, brand }
}

/** As it stands in the file, else in the last version; empty when neither has any. */
export function described(dir: string): Record<string, unknown> {
  let text: string | undefined
  try {
    text = textIn(join(dir, FILE))
    if (text === undefined) return {}
  } catch {
    // There, but unreadable: the last version says what it held.
  }
  return recordFrom(text ?? '') ?? recordFrom(lastVersion(dir)) ?? {}
}

function recordFrom(text: string): Record<string, unknown> | undefined {
  const value = parseJson(text)
  return isRecord(value) ? value : undefined
}

/** The description as it was last committed; empty where there is none. */
function lastVersion(dir: string): string {
  return tryGit(dir, ['cat-file', 'blob', `HEAD:./${FILE}`]) ?? ''
}

function targetsOf(value: unknown): TargetId[] | undefined {
  return Array.isArray(value) ? filled([...new Set(value.filter(isTarget))]) : undefined
}

function sizesOf(settings: unknown) {
  return isRecord(settings) ? settings.sizes : undefined
}

/** The entries of a list that can be told apart. What else they say is taken as given. */
export function recordsWith<Entry>(key: keyof Entry & string, value: unknown): Entry[] {
  const entries = Array.isArray(value) ? value : []
  return entries.filter((entry) => isRecord(entry) && typeof entry[key] === 'string')
}

/** The font families of a description. Whoever edits one may write a weight as a number. */
export function familiesFrom(value: unknown): FontFamily[] {
  return recordsWith<FontFamily>('family', value)
    .filter(({ faces }) => Array.isArray(faces))
    .map((family) => ({
      ...family,
      faces: recordsWith<FontFace>('file', family.faces).map(cleanFace),
    }))
}

function cleanFace(face: FontFace): FontFace {
  const { weight, style, range } = face
  return present<FontFace>({
    ...face,
    weight: inRule(String(weight)) ?? '400',
    style: style === 'italic' ? style : 'normal',
    range: inRule(range),
  })
}

/** Written into a rule of CSS as it is, so it may not end the rule. */
function inRule(value: unknown): string | undefined {
  return typeof value === 'string' && /^[\w\s+?,.-]+$/.test(value) ? value : undefined
}

function usableScreen({ size, ...entry }: ScreenEntry): ScreenEntry {
  const screen = present({
    ...entry,
    name: typeof entry.name === 'string' ? entry.name : undefined,
    file: typeof entry.file === 'string' ? entry.file : undefined,
    states: recordsWith<ScreenState>('id', entry.states),
  }) as ScreenEntry
  return isSize(size) ? { ...screen, size } : screen
}

function isSize(size: unknown): size is ScreenSize {
  if (!isRecord(size)) return false
  const { target, w, h } = size
  return isTarget(target) || (isSide(w) && isSide(h))
}

/** Whether a screen can be so many pixels wide or high: nobody could picture a far larger one. */
export function isSide(pixels: unknown): pixels is number {
  return typeof pixels === 'number' && Number.isInteger(pixels) && pixels >= 200 && pixels <= 4000
}

function filled<Entry>(list: Entry[]): Entry[] | undefined {
  return list.length > 0 ? list : undefined
}
