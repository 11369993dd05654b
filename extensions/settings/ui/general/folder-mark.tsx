import { Glyph } from '#packages/ui'

/** Its back with the tab, and its front. */
const FOLDER = `<svg viewBox="0 0 32 32">
  <path class="t2" d="M3 8a2 2 0 0 1 2-2h7.5l3 3H27a2 2 0 0 1 2 2v4H3z"/>
  <path class="t1" d="M3 13h26v11a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2z"/>
</svg>`

export function FolderMark() {
  return <Glyph logo={FOLDER} size={20} />
}
