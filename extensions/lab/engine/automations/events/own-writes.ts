import type { Stats } from 'node:fs'
import { join } from 'node:path'
import { perEngine } from '#packages/engine'
import { goingRuns, language } from '#packages/programs'
import type { NodeView, RunOutput } from '#packages/workflow'
import { entryAt } from '../../files/scratch.ts'
import { lab } from '../../state/lab.ts'
import { AUTOMATION } from '../own-run.ts'
import { isTypedFile } from './typed-lines.ts'

/*
 * What automations write in Documents starts none: one that hears of its own files would call itself for
 * ever. All else that changes while they act is somebody’s, and is heard.
 */

/** A path, from the Lab’s home, that a call of an automation named. */
interface OwnWrite {
  path: string
  /** The call’s time, in milliseconds: what changes there later isn’t its work. */
  from: number
  until: number
}

/** Disks tell times less exactly than clocks. */
const SLACK_MS = 100
/** How long what an ended act wrote may take to be looked at. */
const KEPT_MS = 60_000

/** Of acts that ended lately. */
const endedWrites = perEngine((): OwnWrite[] => [])

/** What acts on its own just now, and what it wrote. */
export interface OwnWork {
  /** A call that may write is under way: only its end tells what it wrote. */
  writes: boolean
  /** Whether an automation wrote this file as it is; the path is from the Lab’s home. */
  wrote(path: string, file: Stats): boolean
}

export function ownWork(): OwnWork {
  const { e } = lab()
  const acts = [...goingRuns()].flatMap(([run, { check }]) =>
    !check && e.runs.get(run)?.function === AUTOMATION ? run : [],
  )
  const going = acts.flatMap((run) => writesOf(language(e).live(run) ?? []))
  const byPath = Map.groupBy([...endedWrites(), ...going], ({ path }) => path)

  function named(path: string, { ctimeMs }: Stats) {
    return byPath.get(path)?.some(({ until }) => ctimeMs <= until + SLACK_MS) ?? false
  }
  return {
    writes: acts.some(isWriting),
    wrote: (path, file) =>
      named(path, file) || isTypedFile(path, file) || foldersAbove(path).some(isNewFolder),
  }

  /** A folder that it made is its work with all that came with it. */
  function isNewFolder(folder: string) {
    const writes = byPath.get(folder)
    const entry = writes && entryAt(join(lab().root, folder))
    return entry !== undefined && writes?.some((write) => isWithin(entry.birthtimeMs, write))
  }
}

/** Notes what an act wrote that has ended. */
export function noteActed(nodes: NodeView[]) {
  note(writesOf(nodes))
}

/** Notes files that a tool’s file made as an automation ran it. */
export function noteOwnWrites(paths: string[]) {
  const now = Date.now()
  note(paths.map((path) => ({ path, from: now, until: now })))
}

function note(writes: OwnWrite[]) {
  const all = endedWrites()
  const oldest = Date.now() - KEPT_MS
  const late = all.filter(({ until }) => until > oldest)
  all.splice(0, all.length, ...late, ...writes)
}

/**
 * One that waits for the person’s answer writes nothing meanwhile. A turn can take hours, and its answer
 * names no files: see own-turns.ts.
 */
function isWriting(act: string): boolean {
  const { runs } = lab().e
  return runs
    .children(act)
    .filter((call) => call.state === 'working' && call.function !== 'lab.task')
    .some(({ id }) => !runs.under(id).some(isWaiting))
}

const isWaiting = ({ state }: { state: string }) => state === 'waiting'

function writesOf(nodes: NodeView[]): OwnWrite[] {
  return nodes.filter(mayWrite).flatMap(({ output, started, ms }) => {
    if (!output || started === null) return []
    return pathsOf(output).map((path) => ({ path, from: started, until: started + ms }))
  })
}

function mayWrite({ function: name }: NodeView): boolean {
  const fn = name === undefined ? undefined : lab().e.registry.get(name)
  return fn?.effect.some((effect) => effect !== 'reads') ?? false
}

/** The paths in Documents that an answer names, wherever it does. */
function pathsOf({ text = '', fields = [], files = [], table }: RunOutput): string[] {
  const texts = [
    text,
    // `file` is the program that ran: the person may have saved it anew meanwhile.
    ...fields.flatMap(({ name, value }) => (name === 'file' ? [] : value)),
    ...files.map(({ path = '' }) => path),
    ...(table?.rows.flat() ?? []),
  ]
  const home = `${lab().root}/`
  return (
    texts
      // A list in a field is JSON, one in a text has a line for each.
      .flatMap((value) => value.split(/["\n]/))
      .map((path) => path.replace(/^- /, '').replace(home, ''))
      .filter((path) => path.startsWith('documents/'))
  )
}

function isWithin(time: number, { from, until }: OwnWrite): boolean {
  return time >= from - SLACK_MS && time <= until + SLACK_MS
}

/** The folders that a file lies in, below Documents. */
function foldersAbove(path: string): string[] {
  const parts = path.split('/').slice(0, -1)
  return parts.slice(1).map((_, index) => parts.slice(0, index + 2).join('/'))
}
