import { badInput } from '#packages/contracts'

/** The file that a link names, by its key, and the node, where it names one. */
export function fileOf(link: string): { key: string; node?: string } {
  const text = link.trim()
  // A branch is a file of its own: https://developers.figma.com/docs/rest-api/file-endpoints/
  const [, main, branch] =
    /figma\.com\/(?:file|design|proto|board)\/([a-z\d]+)(?:\/branch\/([a-z\d]+))?/i.exec(text) ?? []
  const key = branch ?? main ?? /^[a-z\d]{10,}$/i.exec(text)?.[0]
  if (!key) throw badInput('That isn’t a Figma file link.')
  const [, node] = /node-id=(\d+[-:]\d+)/.exec(text) ?? []
  return { key, ...(node && { node: node.replace('-', ':') }) }
}
