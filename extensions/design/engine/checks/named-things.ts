import { lineCounter } from '#packages/contracts'
import { unknownFamilies, usedFamilies } from '../fonts/used-families.ts'
import { ICON_REF, OWN_SET } from '../scaffold/icon-refs.ts'
import { ownIcons } from '../scaffold/own-icons.ts'
import { svgOf } from '../system/icon-sets.ts'
import type { DesignFile } from '../types/folder.ts'
import type { Source } from './source.ts'

/* What sources name and the design may not have: fonts, pictures and icons. */

export function fontProblems({ path, code }: Source, { fonts = [] }: DesignFile): string[] {
  return unknownFamilies(usedFamilies([{ path, text: code }]), fonts).map(
    (family) =>
      `${path}: the font “${family}” isn’t one this design can load; use a family from .design/fonts.txt (or the system font), or leave it out.`,
  )
}

/** Addresses that stay in the page or are another rule’s affair. */
const NO_PICTURE = /^(?:data:|https?:|\/\/|#)/i
const PICTURE =
  /(?<=["'`(])(?:\.{0,2}\/)[\w./ -]*?\.(?:png|jpe?g|webp|gif|avif|svg|mp4|webm|mov|m4v|glb|woff2?|ttf|otf)(?![\w.-])/gi

export function pictureProblems(source: Source, { assets = [] }: DesignFile): string[] {
  const { path, kind, code } = source
  const lineAt = lineCounter(code)
  if (kind === 'css') {
    return [...code.matchAll(/url\(\s*["']?([^"')]*)/gi)].flatMap(({ index, 1: given = '' }) => {
      const address = given.trim()
      if (NO_PICTURE.test(address)) return []
      return [
        `${path}:${lineAt(index)}: a picture goes on the screen by path in its TSX (<img src="./assets/<file>" /> or style={{ backgroundImage: 'url(./assets/<file>)' }}), not as url(${address}) in CSS.`,
      ]
    })
  }
  const files = new Set(assets.map(({ file }) => file))
  return [...code.matchAll(PICTURE)].flatMap(({ index, 0: address }) => {
    if (address.startsWith('./fonts/')) return []
    const place = `${path}:${lineAt(index)}`
    if (!address.startsWith('./assets/')) {
      return [
        `${place}: “${address}” isn’t one of the design’s files; use its assets by path as ./assets/<file> (names in .design/assets.txt).`,
      ]
    }
    const name = address.slice('./assets/'.length)
    if (files.has(name)) return []
    return [
      `${place}: there is no asset “${name}”; use one named in .design/assets.txt, or leave the picture out.`,
    ]
  })
}

/** Each icon is judged once: several files may name it. */
export function iconProblems(
  dir: string,
  sources: readonly Source[],
  { icons: { sets } }: DesignFile,
): string[] {
  const refs = sources.flatMap(({ text }) =>
    [...text.matchAll(ICON_REF)].map(([, , ref = '']) => ref),
  )
  if (refs.length === 0) return []

  const own = ownIcons(dir)
  const offered = own.size > 0 ? [...sets, OWN_SET] : sets
  return [...new Set(refs)].flatMap((ref) => {
    const set = ref.slice(0, ref.indexOf('/'))
    if (set === OWN_SET ? !own.has(ref) : !sets.includes(set)) {
      return [
        `The icon ${ref} isn’t in this design’s icons (${offered.join(', ')}); use one of those (names are in .design/icons.txt), or leave it out.`,
      ]
    }
    if (set === OWN_SET || svgOf(ref)) return []
    return [`There is no icon called ${ref}; pick a name from .design/icons.txt.`]
  })
}
