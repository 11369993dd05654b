import type { CatalogueTool } from '../engine/types/catalogue.ts'
import { CATALOGUE } from './catalogue.ts'

const BY_ID = new Map(CATALOGUE.tools.map((tool) => [tool.id, tool]))

/** They come with the Lab and are always in Tools. */
export const BUILT_IN = ['terminal', 'python', 'node']

export function toolById(id: string): CatalogueTool | undefined {
  return BY_ID.get(id)
}

/** It runs in the Terminal and never stands in Tools. */
export function isProgram({ kind }: Pick<CatalogueTool, 'kind'>): boolean {
  return kind === 'program'
}

export function isProgramId(id: string): boolean {
  return toolById(id)?.kind === 'program'
}

export function isBuiltIn(id: string): boolean {
  return BUILT_IN.includes(id)
}

/** The Terminal was once called “shell”. */
export function renamed(id: string): string {
  return id === 'shell' ? 'terminal' : id
}

/** Whether a side chat can stand beside it. */
export function sideName(name: string): boolean {
  return renamed(name) === 'terminal' || toolById(name) !== undefined
}
