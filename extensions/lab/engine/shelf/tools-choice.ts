import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { diskFiles } from '#packages/store'
import { ownDir, toolsDir } from '../places/folders.ts'
import { recordOf } from '../places/records.ts'
import { notBuilt } from '../state/not-built.ts'
import type { BoxTool, ToolsChoice } from '../types/shelf.ts'

export const FOR_EVERY = 'For every experiment'
export const HERE_ONLY = 'Here only'

/** The presses of a box that names a tool. */
export const TOOL_OFFERS = [FOR_EVERY, HERE_ONLY, 'Not now']

export const TOOL_KEEPS =
  'For every experiment: on the tools shelf, on every experiment’s PATH · Here only: in this experiment’s tools/'

/** The tool that a box names; undefined when it names none. */
export function toolOf(value: unknown): BoxTool | undefined {
  return notBuilt('toolOf', value)
}

/** Where the experiment’s next tool goes, as the person pressed. */
export function chooseTools(
  pile: string,
  where: ToolsChoice['where'],
  tool?: BoxTool,
  sites?: string[],
): ToolsChoice {
  return notBuilt('chooseTools', pile, where, tool, sites)
}

export function toolsChoice(pile: string): ToolsChoice | undefined {
  const choice = diskFiles(ownDir(recordOf(pile))).readJson('tools.json')
  const isChoice = isRecord(choice) && (choice.where === 'shelf' || choice.where === 'here')
  return isChoice ? (choice as unknown as ToolsChoice) : undefined
}

/** The folder that a run’s downloaded tools go to. */
export function toolsTarget(
  root: string,
  pile: string,
): { where: ToolsChoice['where']; folder: string } {
  return toolsChoice(pile)?.where === 'shelf'
    ? { where: 'shelf', folder: toolsDir(root) }
    : { where: 'here', folder: join(pile, 'tools') }
}

/** Writes a card for each tool that a run put on the shelf; gives their names. */
export async function cardTools(experiment: string, pile: string): Promise<string[]> {
  return notBuilt('cardTools', experiment, pile)
}
