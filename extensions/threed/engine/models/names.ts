import { basename, extname } from 'node:path'
import { upperFirst } from '#packages/contracts'
import { threed } from './threed.ts'

const MOST = 60

/** Names that cameras, the clipboard and the Library give, which say nothing of what is on the picture. */
const NAMELESS =
  /^(?:(?:img|dsc|photo|image|pasted picture|frame|video|mov)?\s*\d*|it\s+[a-z0-9]{6,})$/i

/** The name of a model made from words: “a red chair with curved legs” is “Red chair”. */
export function nameFrom(words: string): string {
  const [clause = ''] = words.trim().split(/[,.;:!?\r\n]/)
  const thing = clause
    .trim()
    .replace(/^(?:a|an|the|make|me|some)\s+/i, '')
    .replace(/^(?:a|an|the)\s+/i, '')
  const all = thing.split(/\s+/)
  const more = all.findIndex(
    (word, at) => at > 0 && /^(?:with|that|which|made|for|on|in)$/i.test(word),
  )
  const name = all.slice(0, more < 0 ? 5 : Math.min(more, 5)).join(' ')
  return upperFirst(name).slice(0, MOST) || 'A model'
}

/** The name of a model made from a photo: the Library’s title of it, else its file’s name. */
export async function nameOfPhoto(path: string): Promise<string> {
  return (await libraryName(path)) ?? titleOfPhoto(path)
}

function titleOfPhoto(path: string) {
  const title = plainName(basename(path, extname(path)))
  return NAMELESS.test(title) ? 'Model from a photo' : upperFirst(title).slice(0, MOST)
}

/** Undefined when the Library doesn’t have it, or has no better name. */
async function libraryName(path: string): Promise<string | undefined> {
  const [, item] = /^(it-[a-z0-9]+)\.[^.]+$/i.exec(basename(path)) ?? []
  const { e } = threed()
  if (!item || !e.registry.get('studio.item')) return undefined
  const card = await e
    .dispatch('studio.item', { item }, { origin: 'app', app: 'threed' })
    .catch(() => undefined)
  if (card?.state !== 'done') return undefined
  const { title = '', madeWith } = (card.data ?? {}) as LibraryItem
  const name = title.replace(/\s+/g, ' ').trim()
  if (!NAMELESS.test(plainName(name))) return name.slice(0, MOST)
  return madeWith?.prompt?.trim() ? nameFrom(madeWith.prompt) : undefined
}

/** What is read of it here. */
interface LibraryItem {
  title?: string
  madeWith?: { prompt?: string }
}

function plainName(name: string) {
  return name.replace(/[-_]+/g, ' ').trim()
}
