import { TessaryError, whenOf } from '#packages/contracts'
import { CATALOGUE } from '../../catalogue/catalogue.ts'
import { isBuiltIn, isScreen, toolById, toolSystem } from '../../catalogue/tools.ts'
import { ownWayOf, waysHere } from '../../catalogue/ways.ts'
import { shelfChanged } from '../shelf/shelf-changed.ts'
import { readShelf, writeShelf } from '../shelf/shelf-file.ts'
import { lab } from '../state/lab.ts'
import type { CatalogueTool, WaysHere } from '../types/catalogue.ts'
import type { OwnWay } from '../types/shelf.ts'
import { foundTools } from './found-tools.ts'

/** The tool, when it can be installed; else it throws. */
export function installable(id: string): CatalogueTool {
  const tool = toolById(id)
  if (isBuiltIn(id)) {
    const { name } = tool ?? CATALOGUE.terminal
    throw new TessaryError(`${name} comes with Lab: it is always in Tools.`, { status: 400 })
  }
  if (!tool) throw new TessaryError(`Lab’s catalogue has no tool “${id}”.`, { status: 404 })
  if (isScreen(tool)) {
    const line = `${tool.name} is not a Lab tool: it has no program to run here.`
    throw new TessaryError(line, { status: 400 })
  }
  return tool
}

export async function waysFor(id: string): Promise<WaysHere> {
  const tool = installable(id)
  const { ways } = await foundTools()
  const own = readShelf(lab().root).ways?.[id]
  return waysHere(tool, {
    system: toolSystem(process.platform),
    present: ways.filter(({ present }) => present).map((way) => way.id),
    ...(own ? { own } : {}),
  })
}

/** The person’s own way: a link, or the words that install it. Blanks remove it. */
export function setToolWay(id: string, words: string): OwnWay | undefined {
  installable(id)
  const { root, now } = lab()
  const way = ownWayOf(words, whenOf(now(), { day: true }))
  const { ways, ...shelf } = readShelf(root)
  const others = Object.entries(ways ?? {}).filter(([tool]) => tool !== id)
  const all = way ? [...others, [id, way] as const] : others
  writeShelf(root, all.length > 0 ? { ...shelf, ways: Object.fromEntries(all) } : shelf)
  shelfChanged()
  return way
}
