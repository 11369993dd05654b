import { readdirSync } from 'node:fs'
import { isRecord, present } from '#packages/contracts'
import { described, writeDescription } from '../folder/design-file.ts'
import type { SvgDesign, Variation } from '../types/svg.ts'

/**
 * What an SVG design is: the SVG files at the top of its folder. `design.json` adds their names and
 * drawers; a file that it doesn’t list was put there by the person. Never fails.
 */
export function readSvg(dir: string): SvgDesign {
  const { name, main, variations } = described(dir)
  const files = svgFilesIn(dir)
  const listed = (Array.isArray(variations) ? variations : []).filter(
    (entry): entry is Variation => isRecord(entry) && files.includes(String(entry.file)),
  )
  const known = new Set(listed.map(({ file }) => file))
  const all = [
    ...listed.map((entry) => ({ ...foundVariation(entry.file), ...entry })),
    ...files.filter((file) => !known.has(file)).map(foundVariation),
  ]
  return present<SvgDesign>({
    kind: 'svg',
    name: typeof name === 'string' && name ? name : 'SVG design',
    main: (all.find(({ file }) => file === main) ?? all[0])?.file,
    variations: all,
  })
}

export function writeSvg(dir: string, { kind, name, main, variations }: SvgDesign) {
  writeDescription(dir, { kind, name, main, variations })
}

/** For a new design’s name: what it holds stays. */
export function renameSvg(dir: string, name: string) {
  writeSvg(dir, { ...readSvg(dir), name })
}

function foundVariation(file: string): Variation {
  return { file, name: nameOfSvg(file), by: 'you', who: '', at: 0 }
}

/** The names at the top of the folder that can be variations, in plain character order. */
export function svgFilesIn(dir: string): string[] {
  let names: string[]
  try {
    names = readdirSync(dir, { withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ name }) => name)
  } catch {
    return []
  }
  return names.filter((name) => /^[\w -][\w .-]*\.svg$/i.test(name)).sort()
}

/** "north-as-a-needle.svg" is "North as a needle". */
export function nameOfSvg(file: string): string {
  const name = file
    .replace(/\.svg$/i, '')
    .replace(/[-_\s]+/g, ' ')
    .trim()
  return name.charAt(0).toUpperCase() + name.slice(1) || 'Drawing'
}

/** By its file, with or without the ending, or by its name. */
export function findVariation({ variations }: SvgDesign, ref: string): Variation | undefined {
  const said = ref.trim().toLowerCase()
  return variations.find(({ file, name }) =>
    [file.toLowerCase(), file.toLowerCase().replace(/\.svg$/, ''), name.toLowerCase()].includes(
      said,
    ),
  )
}
