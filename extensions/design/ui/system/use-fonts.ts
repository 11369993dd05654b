import { useEffect } from 'react'
import { source } from '#packages/ui'
import type { FamilyEntry } from '../../engine/types/system-view.ts'

/** The window may draw with a font of the same name. */
const ownName = (family: string) => `design ${family}`

export const shownFamily = (family: string) => `"${ownName(family)}", system-ui`

/** Has the page know a design’s fonts while they are shown. */
export function useFonts(families: readonly FamilyEntry[]) {
  useEffect(() => {
    const faces = families.flatMap(({ family, faces: files }) =>
      files.flatMap(({ url, weight, style, range }) => {
        const address = source(url)
        if (!address) return []
        const more = { weight, style, ...(range && { unicodeRange: range }) }
        return [new FontFace(ownName(family), `url("${address}")`, more)]
      }),
    )
    for (const face of faces) document.fonts.add(face)
    return () => {
      for (const face of faces) document.fonts.delete(face)
    }
  }, [families])
}
