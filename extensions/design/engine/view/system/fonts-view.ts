import { present } from '#packages/contracts'
import { sameName, shipped } from '../../fonts/shipped.ts'
import type { FontFace, FontFamily } from '../../types/folder.ts'
import type { FamilyEntry, FontsView, TypeEntry } from '../../types/system-view.ts'

export function fontsView(
  project: string,
  families: readonly FontFamily[],
  type: readonly TypeEntry[],
): FontsView {
  const entryOf = ({ family, from, role, faces }: FontFamily, folder: string): FamilyEntry => ({
    ...present({ family, from, role, weights: weightsOf(faces.map(({ weight }) => weight)) }),
    ...(coversArabic(family, faces) && { arabic: true }),
    faces: faces.map(({ file, weight, style, range }) =>
      present({ url: `${folder}/${file}`, weight, style, range }),
    ),
    roles: type.filter((each) => each.family === family).map(({ label }) => label),
    files: faces.map(({ file }) => `fonts/${file}`),
  })
  const others = shipped().filter(
    (each) => !families.some((own) => sameName(own.family, each.family)),
  )
  return {
    families: families.map((family) => entryOf(family, `/design/files/${project}/fonts`)),
    shipped: others.map((family) => entryOf({ ...family, from: 'shipped' }, '/design/fonts')),
  }
}

/** "400, 700", or "100–900" when a file covers a range. */
export function weightsOf(weights: readonly string[]): string {
  const numbers = weights
    .flatMap((weight) => weight.split(/\s+/).map(Number))
    .filter((weight) => weight > 0)
    .sort((a, b) => a - b)
  const isRange = weights.some((weight) => /\d\s+\d/.test(weight))
  if (isRange) return `${numbers[0]}–${numbers.at(-1)}`
  return [...new Set(numbers)].join(', ') || '400'
}

function coversArabic(family: string, faces: readonly FontFace[]) {
  return (
    /arabic/i.test(family) ||
    faces.some(({ file, range }) => /arabic/i.test(file) || range?.toUpperCase().includes('U+06'))
  )
}
