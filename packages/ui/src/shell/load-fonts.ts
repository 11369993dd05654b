import { type DrawnTheme, openFont } from '#packages/contracts'
import { source } from '../api/door.ts'

/** A font with its file, as a page without a door needs it. */
export interface FontData {
  family: string
  style?: string
  weight: string
  data: ArrayBuffer
}

/** Has the page know the open fonts of a theme, which the engine keeps. */
export async function loadFonts(theme: DrawnTheme) {
  const families = openFontsOf(theme).filter(({ family }) => !isLoaded(family))
  if (families.length > 0) await addFonts(await dataOf(families))
}

/** Those of a theme that are on this computer already. */
export function fontsOf(theme: DrawnTheme): Promise<FontData[]> {
  return dataOf(openFontsOf(theme))
}

export async function addFonts(fonts: FontData[]) {
  const lacking = fonts.filter(({ family }) => !isLoaded(family))
  const faces = lacking.map(({ family, data, ...more }) => new FontFace(family, data, more))
  for (const face of await settled(faces.map((face) => face.load()))) document.fonts.add(face)
}

function openFontsOf({ text, code }: DrawnTheme) {
  const fonts = [
    { value: text.font, kind: 'text' },
    { value: code.font, kind: 'code' },
  ] as const
  return fonts.flatMap(({ value, kind }) => {
    const isOpen = typeof value !== 'string' && value.from === 'fetched'
    return (isOpen && openFont(value.family, kind)) || []
  })
}

function dataOf(fonts: ReturnType<typeof openFontsOf>): Promise<FontData[]> {
  const files = fonts.flatMap(({ id, family, weights, files }) =>
    files.map(async ({ name, style }) => {
      const address = source(`/settings/fonts/${id}/${encodeURIComponent(name)}`)
      const response = await fetch(address ?? '')
      if (!response.ok) throw new Error(`${name} isn’t on this computer yet`)
      return { family, style, weight: weights.join(' '), data: await response.arrayBuffer() }
    }),
  )
  return settled(files)
}

/** What came of those that succeeded. */
async function settled<Result>(works: Promise<Result>[]): Promise<Result[]> {
  const ends = await Promise.allSettled(works)
  return ends.flatMap((end) => (end.status === 'fulfilled' ? [end.value] : []))
}

/** A name with a number in it comes back in quotes. */
function isLoaded(name: string) {
  return [...document.fonts].some(({ family }) => family.replaceAll('"', '') === name)
}
