import { type DrawnTheme, type FontKind, type FontValue, openFont } from '#packages/contracts'
import { source } from '../api/door.ts'

/** Has the page know the open fonts of a theme, which the engine keeps. */
export function loadFonts({ text, code }: DrawnTheme) {
  void loadFont(text.font, 'text')
  void loadFont(code.font, 'code')
}

async function loadFont(value: FontValue, kind: FontKind) {
  const font = typeof value !== 'string' && value.from === 'fetched' && openFont(value.family, kind)
  if (!font || isLoaded(font.family)) return
  const weight = font.weights.join(' ')
  const faces = font.files.map(({ name, style }) => {
    const file = source(`/settings/fonts/${font.id}/${encodeURIComponent(name)}`)
    return new FontFace(font.family, `url("${file}")`, { style, weight })
  })
  try {
    await Promise.all(faces.map((face) => face.load()))
    for (const face of faces) document.fonts.add(face)
  } catch {
    // It isn’t on this computer yet.
  }
}

/** A name with a number in it comes back in quotes. */
function isLoaded(name: string) {
  return [...document.fonts].some(({ family }) => family.replaceAll('"', '') === name)
}
