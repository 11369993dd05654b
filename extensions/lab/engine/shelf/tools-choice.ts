import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, present, whenOf } from '#packages/contracts'
import { folderSize } from '#packages/os'
import { diskFiles } from '#packages/store'
import { ownDir, toolsDir } from '../places/folders.ts'
import { indexShelves } from '../places/index-shelves.ts'
import { foldersIn } from '../places/place-records.ts'
import { recordOf } from '../places/records.ts'
import { writeToolCard } from '../places/shelves.ts'
import { changed } from '../state/changed.ts'
import { lab } from '../state/lab.ts'
import type { BoxTool, ToolsChoice } from '../types/shelf.ts'
import { toolCards } from './shelf-cards.ts'

export const FOR_EVERY = 'For every experiment'
export const HERE_ONLY = 'Here only'

/** The presses of a box that names a tool. */
export const TOOL_OFFERS = [FOR_EVERY, HERE_ONLY, 'Not now']

export const TOOL_KEEPS =
  'For every experiment: on the tools shelf, on every experiment’s PATH · Here only: in this experiment’s tools/'

/** The tool that a box names; undefined when it names none. */
export function toolOf(value: unknown): BoxTool | undefined {
  const { name, version, source } = isRecord(value) ? value : { name: value }
  const tool = trimmed(name)
  if (!tool) return undefined
  return present({ name: tool, version: trimmed(version), source: trimmed(source) })
}

function trimmed(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined
}

/** Where the experiment’s next tool goes, as the person pressed. */
export function chooseTools(
  pile: string,
  where: ToolsChoice['where'],
  tool?: BoxTool,
  sites: string[] = [],
): ToolsChoice {
  const choice = present({
    where,
    tool,
    sites: sites.length > 0 ? sites : undefined,
    at: lab().now(),
  })
  diskFiles(ownDir(recordOf(pile))).writeJson('tools.json', choice)
  return choice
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
  const { root, log } = lab()
  const choice = toolsChoice(pile)
  if (choice?.where !== 'shelf') return []
  const names: string[] = []
  for (const name of uncarded(root)) {
    try {
      if (await cardTool(root, name, experiment, choice)) names.push(name)
    } catch (error) {
      log(`lab: the tool ${name} on the shelf wasn’t carded`, error)
    }
  }
  if (names.length === 0 || lab().closed.aborted) return names
  indexShelves(lab().h)
  log(`lab: ${experiment} put ${names.join(', ')} on the tools shelf`)
  changed('shelves')
  return names
}

/** Folders without a card. `bin` holds the tools’ programs. */
function uncarded(root: string): string[] {
  return foldersIn(toolsDir(root))
    .filter((name) => name !== 'bin' && !name.startsWith('.') && !hasCard(root, name))
    .sort()
}

function hasCard(root: string, name: string): boolean {
  return existsSync(join(toolsDir(root), name, 'card.json'))
}

async function cardTool(
  root: string,
  name: string,
  experiment: string,
  { tool, sites = [] }: ToolsChoice,
): Promise<boolean> {
  const isAsked = tool !== undefined && plain(tool.name) === plain(name)
  const version = isAsked ? tool.version : undefined
  const source = (isAsked ? tool.source : undefined) ?? sites[0]
  const size = await folderSize(join(toolsDir(root), name))
  // Another run may have ended meanwhile, or put a link in its place.
  if (!uncarded(root).includes(name)) return false
  const day = whenOf(lab().now(), { day: true })
  writeToolCard(root, present({ name, version, source, size, experiment, kept: day }))
  return true
}

/** As names are compared: "DuckDB-CLI" is "duckdbcli". */
function plain(name: string): string {
  return name.toLowerCase().replace(/[^a-z0-9]/g, '')
}

/** Those of the tools on the shelf that the experiment put there. */
export function toolsBroughtBy(root: string, experiment: string, names: string[]): string[] {
  const own = toolCards(root).filter((card) => card.experiment === experiment)
  return names.filter((name) => own.some((card) => card.name === name))
}
