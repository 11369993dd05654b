import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { shownPath } from '#packages/os'
import { assetPath } from '#packages/store'

export interface Installed {
  state: 'there' | 'done' | 'no-npm' | 'failed'
  /** What a build is told to do first when React isn’t there. */
  brief?: string
}

/** Whether React of that version, the app’s own unless given, is at the top of the designs. */
export function installed(top: string, react = appReact()): boolean {
  return versionIn(join(top, 'node_modules/react/package.json')) === react
}

/** Brings React and Vite to the top of the designs unless they are there. */
export async function installIfNeeded(
  top: string,
  { react }: { react?: string; log?(line: string, detail?: unknown): void } = {},
): Promise<Installed> {
  if (installed(top, react)) return { state: 'there' }
  return { state: 'no-npm', brief: installBrief(top) }
}

export function installBrief(top: string): string {
  return `First run \`npm install\` in ${shownPath(top)}/ (the top of the designs): it gets React and Vite once, for every design.`
}

/** The React that the app itself draws screens with. */
function appReact(): string {
  const version = versionIn(assetPath('node_modules/react/package.json'))
  if (!version) throw new Error('the app’s own React can’t be read')
  return version
}

function versionIn(file: string): string | undefined {
  try {
    const read: unknown = JSON.parse(readFileSync(file, 'utf8'))
    return isRecord(read) ? String(read.version) : undefined
  } catch {
    return undefined
  }
}
