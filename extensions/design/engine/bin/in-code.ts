import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { cardOrThrow, isRecord, TessaryError } from '#packages/contracts'
import { callAsDesign } from '../build/call-code.ts'
import { isBuiltHere } from '../build/last-place.ts'
import { codeProjectsIn, type ListedProject } from '../build/places.ts'
import { isGenerated } from '../folder/sources.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'

/** All that Design and its drawers lay out, and what others leave beside any files. */
const OWN = new Set([
  ...['design.json', 'index.html', 'src', 'icons', 'fonts', 'assets', 'public', 'refs', 'Exports'],
  ...['node_modules', 'dist', '.git', '.gitignore', '.design', '.DS_Store'],
])
const OWN_SOURCES = new Set([
  ...['screens', 'components', 'data', 'tokens.css', 'base.css', '.DS_Store'],
])

/** Whether a session works in one of these. Throws when Code doesn’t say. */
export async function isAtWork(inCode: ListedProject[]): Promise<boolean> {
  for (const { id } of inCode) {
    const { data } = await callAsDesign('code.sessions', { project: id, limit: 100 })
    const states = Array.isArray(data) ? data.filter(isRecord).map(({ state }) => state) : []
    if (states.includes('working') || states.includes('waiting')) return true
  }
  return false
}

/** The design isn’t taken away from whoever works in its folder. */
export function workedIn({ name }: DesignProject) {
  return new TessaryError(`Code is working in ${name}.`, {
    fix: 'Stop it there first, or wait until it’s done.',
    status: 409,
  })
}

/** Whether Code was given the folder, and something lies there that the design doesn’t need. */
export function holdsOthersWork(project: DesignProject, inCode: ListedProject[]): boolean {
  if (inCode.length === 0 && !isBuiltHere(project)) return false
  const dir = dirOf(project)
  return (
    namesInside(dir).some((name) => !OWN.has(name) && !/^\.shot-|\.svg$/.test(name)) ||
    namesInside(join(dir, 'src')).some(
      (name) => !OWN_SOURCES.has(name) && !isGenerated(`src/${name}`),
    )
  )
}

/** What Code still lists of a folder that is gone would only fail there. */
export async function takeOutOfCode(inCode: ListedProject[]) {
  for (const { id, name } of inCode) {
    const input = { action: 'remove', project: id }
    const card = await callAsDesign('code.project', input).catch(cardOrThrow)
    if (card.state === 'failed') design().e.log(`design: ${name} stays in Code: ${card.summary}`)
  }
}

export const codeIn = (project: DesignProject) => codeProjectsIn(dirOf(project), callAsDesign)

function namesInside(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
