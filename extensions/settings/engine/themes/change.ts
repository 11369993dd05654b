import {
  badInput,
  CODE_PARTS,
  COLOUR_KEYS,
  DEFAULT_TYPE,
  isRecord,
  TESSARY_THEME,
  type Theme,
} from '#packages/contracts'
import { catalogue, sourceOf } from './catalogue.ts'
import { cleanName, cut, freeId, freeName, LONGEST } from './names.ts'
import { HELPER_PARTS, type ThemePart } from './parts.ts'
import { type AskedPart, setParts, settled } from './set-parts.ts'
import { change, stored } from './stored.ts'
import { own, themeInUse } from './themes.ts'
import { listed, mine, pickOf, share, sharedOf, useTheme } from './using.ts'

const OURS = ' · yours'

/**
 * Changes one of the person’s themes as the body of a request says; what that leaves out stays.
 * Throws 400 for what a theme can’t take, and then changes nothing.
 */
export async function put(id: string, body: Record<string, unknown>): Promise<void> {
  await setParts(id, partsIn(body), 'name' in body ? validName(body.name) : undefined)
}

/** Puts it back as its source gives it. */
export async function resetTheme(id: string): Promise<void> {
  if (!sourceOf(own(id), await catalogue())) {
    throw badInput('What it was copied from isn’t here, so it can’t be put back.')
  }
  await setParts(
    id,
    HELPER_PARTS.map((part) => [part, null]),
  )
}

/** A copy of a theme of the catalogue, in use at once; answers its id. */
export async function copy(from: unknown): Promise<string> {
  if (typeof from !== 'string' || !from) throw badInput('Say which theme to copy: { from }.')
  const source = (await catalogue()).find(({ id }) => id === from)
  if (!source) throw badInput(`There is no theme ${from} to copy from.`)
  return addCopy(source, cut(source.name, LONGEST - OURS.length) + OURS)
}

/** A theme to begin with, in use at once; answers its id. */
export async function newTheme(): Promise<string> {
  return addCopy(TESSARY_THEME, 'New theme')
}

/** A twin right after its theme, or last for the Tessary’s own; answers its id. */
export async function duplicate(id: string): Promise<string> {
  const all = await catalogue()
  const { fixed, ...theme } = listed(id)
  const themes = stored()
  const name = freeName(themes, fixed ? theme.name + OURS : theme.name)
  const twin = settled({ ...theme, id: freeId(themes, name), name }, sourceOf(theme, all))
  const place = fixed ? themes.length : themes.findIndex((theme) => theme.id === id) + 1
  change((themes) => themes.toSpliced(place, 0, twin))
  return twin.id
}

/** Removes a theme. One in use on this computer needs another `instead`, which is then used. */
export function remove(id: string, instead?: string): void {
  own(id)
  const isPick = pickOf() === id
  const isShared = sharedOf().id === id
  if (themeInUse().id === id) {
    if (!instead) {
      throw badInput('It is the theme in use: pick which of yours to use instead first.')
    }
    if (instead === id || !mine().some((theme) => theme.id === instead)) {
      throw badInput(`There is no theme ${instead} of yours to use instead.`)
    }
    if (isPick) useTheme(instead)
    if (isShared) share(instead)
  } else if (isShared) {
    share(themeInUse().id)
  }
  change((themes) => themes.filter((theme) => theme.id !== id))
}

function addCopy(
  { id: from, look, colours }: Pick<Theme, 'id' | 'look' | 'colours'>,
  name: string,
) {
  const themes = stored()
  const free = freeName(themes, name)
  const id = freeId(themes, free)
  const copy: Theme = {
    id,
    name: free,
    from: from === TESSARY_THEME.id ? 'tessary' : { shiki: from },
    look,
    ...DEFAULT_TYPE,
    colours,
    changed: [],
  }
  change((themes) => [copy, ...themes])
  useTheme(id)
  return id
}

function validName(given: unknown) {
  const name = cleanName(given)
  if (name && [...name].length <= LONGEST) return name
  throw badInput('A theme’s name is a few words, at most 60 letters.')
}

function partsIn({ text, code, colours }: Record<string, unknown>): AskedPart[] {
  const partIn = (from: unknown, key: string, part: ThemePart): AskedPart[] =>
    isRecord(from) && from[key] !== undefined ? [[part, from[key]]] : []
  const inCode = isRecord(colours) ? colours.code : undefined
  return [
    ...partIn(text, 'font', 'text-font'),
    ...partIn(text, 'size', 'text-size'),
    ...partIn(code, 'font', 'code-font'),
    ...COLOUR_KEYS.flatMap((key) => partIn(colours, key, key)),
    ...CODE_PARTS.flatMap((part) => partIn(inCode, part, `code-${part}`)),
  ]
}
