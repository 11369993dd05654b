import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import { posterOf } from '../assets/asset-files.ts'

const SOURCE = /\ssrc="\.\/assets\/([\w.-]+)"/i
const MOVES = /\s(?:autoplay|loop|poster)(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s>]*))?(?=[\s/>])/gi

/** Has the videos of a design stand still, each with the poster that is kept of it. */
export function stillVideos(html: string, dir: string): string {
  const [before, ...videos] = html.split(/(?=<video[\s>])/i)
  return [before, ...videos.map((video) => stilled(video, dir))].join('')
}

/** A text that begins with a video. */
function stilled(text: string, dir: string): string {
  const tagEnd = text.indexOf('>') + 1
  const [video = ''] = text.split(/<\/video/i, 1)
  const file = SOURCE.exec(video)?.[1]
  if (!file || tagEnd === 0) return text

  const poster = posterOf(dir, file, '.jpg')
  const still = existsSync(poster)
    ? `poster="./.design/posters/${basename(poster)}" preload="none"`
    : 'preload="metadata"'
  const attributes = text.slice('<video'.length, tagEnd).replace(MOVES, '')
  // Of an attribute that is there twice, the first one counts.
  return `<video ${still}${attributes}${text.slice(tagEnd)}`
}
