import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import { type Edit, edited, readAsFile, type Tag, withoutAttribute } from '#packages/markup'
import { posterOf } from '../assets/asset-files.ts'

const VIDEO = /<video\b/i
const ASSET = /^\.\/assets\/([\w.-]+)$/
const REPLACED = new Set(['autoplay', 'loop', 'poster', 'preload'])

/** A video has few sources; of many videos in one another each would look through all the others. */
const MOST_INSIDE = 20

/**
 * Has the videos of a design stand still, each with the poster that is kept of it. The text is to be
 * cleaned afterwards: what stood apart may stand together now.
 */
export function stillVideos(html: string, dir: string): string {
  if (!VIDEO.test(html)) return html
  const { tags } = readAsFile(html)
  const edits = tags.flatMap((tag, index) => {
    if (tag.name !== 'video' || tag.kind === 'end') return []
    const inside = tags.slice(index, index + MOST_INSIDE)
    return stilled(html, tag, fileIn(inside.filter(({ start }) => start < tag.elementEnd)), dir)
  })
  return edited(html, edits)
}

/** The first file of `assets/` that any of these elements names. */
function fileIn(tags: Tag[]) {
  const addresses = tags.flatMap(({ attributes }) =>
    attributes.filter(({ name }) => name === 'src'),
  )
  return addresses.flatMap(({ value }) => ASSET.exec(value)?.[1] ?? [])[0]
}

function stilled(html: string, { start, attributes }: Tag, file: string | undefined, dir: string) {
  if (!file) return []
  const poster = posterOf(dir, file, '.jpg')
  const still = existsSync(poster)
    ? `poster="./.design/posters/${basename(poster)}" preload="none"`
    : 'preload="metadata"'
  const opening: Edit = { start, end: start + '<video'.length, text: `<video ${still}` }
  const replaced = attributes.filter(({ name }) => REPLACED.has(name))
  return [opening, ...replaced.map((attribute) => withoutAttribute(html, attribute))]
}
