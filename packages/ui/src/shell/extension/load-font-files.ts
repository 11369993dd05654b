import type { FontFile } from './messages.ts'

/** Has the page know fonts by what is in their files. */
export async function loadFontFiles(files: FontFile[]) {
  for (const { family, style, weight, data } of files) {
    const face = new FontFace(family, data, { style, weight })
    document.fonts.add(await face.load())
  }
}
