import { whenOf } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import { shelfChanged } from './shelf-changed.ts'
import { readShelf, writeShelf } from './shelf-file.ts'

/** Puts a tool into Tools by the person’s hand. It is no longer one that they took off. */
export function addByHand(id: string) {
  const { root, now } = lab()
  const shelf = readShelf(root)
  const isThere = shelf.tools.some((tool) => tool.id === id)
  const tools = isThere
    ? shelf.tools.map((tool) => (tool.id === id ? { ...tool, by: 'hand' as const } : tool))
    : [...shelf.tools, { id, added: whenOf(now(), { day: true }), by: 'hand' as const }]
  writeShelf(root, { ...shelf, tools, off: shelf.off.filter((other) => other !== id) })
  shelfChanged()
}
