import { present } from '#packages/contracts'
import { OWN_PYTHON } from '#packages/sandbox'
import { isCanvas, LAB_TOOLS, shownHere, toolSystem } from '../../catalogue/tools.ts'
import { waysHere } from '../../catalogue/ways.ts'
import { readShelf } from '../shelf/shelf-file.ts'
import { lab } from '../state/lab.ts'
import type { CatalogueState, CatalogueTool, InventoryTool, WaysHere } from '../types/catalogue.ts'
import { appNodeVersion, foundTools } from './found-tools.ts'
import { installOf } from './install.ts'
import { inventory } from './inventory.ts'

/** Every tool of the catalogue that this computer has or could have. */
export async function catalogueStates(): Promise<CatalogueState[]> {
  const [latest, { ways }, node] = await Promise.all([inventory(), foundTools(), appNodeVersion()])
  const shelf = readShelf(lab().root)
  const system = toolSystem(process.platform)
  const entries = new Map(latest.tools.map((tool) => [tool.id, tool]))
  const present = ways.filter((way) => way.present).map(({ id }) => id)
  const isAdded = ({ id }: CatalogueTool) => shelf.tools.some((tool) => tool.id === id)

  function stateOf(tool: CatalogueTool): CatalogueState {
    const { id } = tool
    const state = isAdded(tool) ? 'added' : 'found'
    if (isCanvas(tool)) return { id, state, version: '', how: 'app', where: 'app', at: latest.at }
    if (id === 'python') return { id, state: 'added', version: OWN_PYTHON }
    if (id === 'node') return { id, state: 'added', version: node.replace(/^v/, '') }
    const entry = entries.get(id)
    if (entry?.found) return foundState(entry, state)
    if (state === 'added') return { id, state, version: '', gone: true }
    const own = shelf.ways?.[id]
    return missingState(id, waysHere(tool, own ? { system, present, own } : { system, present }))
  }
  return LAB_TOOLS.filter((tool) =>
    shownHere(tool, system, entries.get(tool.id)?.found === true || isAdded(tool)),
  ).map(stateOf)
}

function foundState(entry: InventoryTool, state: 'added' | 'found'): CatalogueState {
  const { id, version, how, where, at, via } = entry
  return present({ id, state, version, how: how ?? undefined, where: where ?? '', at, via })
}

function missingState(id: string, ways: WaysHere): CatalogueState {
  const install = installOf(id)
  if (!install || install.state === 'added') return { id, state: 'missing', version: '', ways }
  const { state, code, why } = install
  return present({ id, state, version: '', ways, code, why })
}
