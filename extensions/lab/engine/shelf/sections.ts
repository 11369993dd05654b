import { badInput, TessaryError } from '#packages/contracts'
import { isBuiltIn, isProgram, isWeb, toolById } from '../../catalogue/tools.ts'
import { lab } from '../state/lab.ts'
import { inventory } from '../tools/inventory.ts'
import type { CatalogueTool } from '../types/catalogue.ts'
import type { Section } from '../types/shelf.ts'
import { addByHand } from './added-tools.ts'
import { isSection, SECTIONS } from './settings.ts'
import { shelfChanged } from './shelf-changed.ts'
import { readShelf, writeShelf } from './shelf-file.ts'

/** Gives the sections that are folded then. */
export function foldSection(section: string, folded: boolean): Section[] {
  if (!isSection(section)) {
    throw badInput(`“${section}” isn’t a section of the Shelf that folds.`)
  }
  const { root } = lab()
  const shelf = readShelf(root)
  const next = SECTIONS.filter((one) => (one === section ? folded : shelf.folded.includes(one)))
  writeShelf(root, { ...shelf, folded: next })
  shelfChanged()
  return next
}

/** Puts a tool that is on this computer into Tools. */
export async function addTool(
  id: string,
): Promise<{ tool: CatalogueTool; version: string; already: boolean }> {
  const tool = toolById(id)
  if (!tool) throw new TessaryError(`Lab’s catalogue has no tool “${id}”.`, { status: 404 })
  const { name } = tool
  if (isWeb(tool)) {
    throw badInput(
      `${name} is a page the Lab shows in a frame, and that view isn’t built yet: it isn’t added to Tools.`,
    )
  }
  if (isProgram(tool)) {
    throw badInput(
      `${name} is a program: it runs in the Terminal, and its row is on the Terminal’s settings card.`,
    )
  }
  const { tools } = await inventory()
  const entry = tools.find((one) => one.id === id && one.found)
  if (!entry) {
    throw new TessaryError(
      `${name} isn’t on this computer: press its card in Add a tool to install it here (lab.make_install).`,
      { status: 409 },
    )
  }
  const { version } = entry
  const already = isBuiltIn(id) || readShelf(lab().root).tools.some((one) => one.id === id)
  if (!already) addByHand(id)
  return { tool, version, already }
}

/** Takes it off; `was` tells whether it stood there. */
export function removeTool(id: string): { tool?: CatalogueTool; was: boolean } {
  if (isBuiltIn(id)) {
    throw badInput('The Terminal, Python and Node come with Lab: they stay in Tools.')
  }
  const { root } = lab()
  const tool = toolById(id)
  const shelf = readShelf(root)
  const was = shelf.tools.some((one) => one.id === id)
  const isNewlyOff = tool !== undefined && !shelf.off.includes(id)
  if (was || isNewlyOff) {
    const tools = shelf.tools.filter((one) => one.id !== id)
    writeShelf(root, { ...shelf, tools, off: isNewlyOff ? [...shelf.off, id] : shelf.off })
    shelfChanged()
  }
  return tool ? { tool, was } : { was }
}
