import { perEngine } from '#packages/engine'
import { fileSettingsOf } from '../../../catalogue/tools.ts'
import { wordsOf } from '../../play/session/block-words.ts'
import { playground } from '../../play/session/playground.ts'
import { changed } from '../../state/changed.ts'
import { hooks } from '../../state/hooks.ts'
import { lab } from '../../state/lab.ts'
import type { BlockWords } from '../../types/blocks.ts'
import type { FileSettings } from '../../types/catalogue.ts'
import type { FileGo, MadeFile } from '../../types/files.ts'
import type { PtyExit } from '../../types/pty.ts'
import { stemOf } from '../untitled.ts'
import { badLine } from './bad-line.ts'
import { goes, goKey } from './goes.ts'

/** Files on a run’s record: the window reads it at each event, and draws a card for each file. */
const MOST_MADE = 500

/** Lines of what a file printed that an event carries, and letters of each. */
const MOST_LINES = 20
const LONGEST = 2000

/** What is read of each tool’s last run as it ends, by the session’s key. */
const ends = perEngine(() => new Map<string, Promise<void>>())

/** A file’s program ended: its record gets the line that failed and the files that it made. */
export function endGo(go: FileGo, exit: PtyExit, made: () => Promise<MadeFile[]>): void {
  const key = goKey(go.tool)
  if (goes().get(key) !== go) return
  const end = readEnd(go, exit, made).catch((error) => {
    lab().log('lab: the end of a file’s go wasn’t told', error)
  })
  ends().set(key, end)
}

/** Waits until all of a tool’s last run is on its record. */
export async function endRead(tool: string): Promise<void> {
  await ends().get(goKey(tool))
}

async function readEnd(go: FileGo, exit: PtyExit, made: () => Promise<MadeFile[]>) {
  const { tool } = go
  const settings = fileSettingsOf(tool)
  const last = playground().sessions.get(goKey(tool))?.blocks.list.at(-1)
  const block = last && wordsOf(last)
  try {
    if (exit.code !== 0) {
      go.bad = badLine(settings?.failed, go.name, block?.output ?? '') ?? null
    }
    const files = await made()
    // The file itself is new in Documents when it was kept meanwhile.
    go.made = files
      .filter(({ path, name }) => path !== go.path && !isLeft(name, go.name, settings))
      .slice(0, MOST_MADE)
  } catch (error) {
    lab().log('lab: what a file’s go wrote wasn’t read', error)
  }
  changed('play', goKey(tool), true)
  if (go.made.length > 0) changed('shelf')
  if (!lab().closed.aborted) raiseEnd(go, exit.code ?? block?.code ?? null, block)
}

/** What a program leaves beside each of its files. */
function isLeft(name: string, own: string, settings?: FileSettings): boolean {
  return settings?.leaves?.some((ending) => name === stemOf(own) + ending) ?? false
}

function raiseEnd(go: FileGo, exit: number | null, block?: BlockWords) {
  const { path, name, tool, bad, made, run } = go
  const printed = (block?.output ?? '')
    .split('\n')
    .filter((line) => line.trim())
    .slice(-MOST_LINES)
    .map((line) => line.slice(0, LONGEST))
  const item = {
    path,
    name,
    tool,
    exit,
    printed: printed.join('\n'),
    took: block?.ms ?? null,
    link: `#/lab/file:${encodeURIComponent(path)}`,
  }
  if (exit === 0) {
    const files = made.map(({ path, name, kind }) => ({ path, name, kind }))
    hooks.raise('lab.file.ran', { ...item, made: files }, run)
  } else {
    const error = bad?.words ?? printed.at(-1) ?? ''
    hooks.raise('lab.file.failed', { ...item, line: bad?.line ?? null, error }, run)
  }
}
