import { badInput } from '#packages/contracts'
import type { FigmaFrame } from './kept-files.ts'

const SITE = 'https://www.figma.com'

/** The key of the file that a link names; the bare key will do. */
export function fileKey(link: string): string {
  const address = link.trim()
  const [, named] = /figma\.com\/(?:file|design|proto|board)\/([a-z\d]+)/i.exec(address) ?? []
  const key = named ?? /^[a-z\d]{10,}$/i.exec(address)?.[0]
  if (key) return key
  throw badInput('That isn’t a Figma file link.', {
    fix: `A Figma link looks like ${SITE}/design/<key>/<name>.`,
  })
}

export function frameLink(file: string, { id, name }: Pick<FigmaFrame, 'id' | 'name'>): string {
  const words = encodeURIComponent(name.replace(/\s+/g, '-'))
  return `${SITE}/design/${file}/${words}?node-id=${id.replace(':', '-')}`
}
