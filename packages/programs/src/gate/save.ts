import { badInput } from '#packages/contracts'
import { PROGRAM, type ProgramRecord, workingFiles } from '#packages/workflow'
import { cut } from '../cut.ts'
import { changeLine, changesOf } from '../folder/changes.ts'
import { checkedEdits, writeWorking } from '../folder/edits.ts'
import type { CompiledProgram, FileEdits, GateHost, GateLook, WorkingChange } from '../types.ts'
import { look } from './look.ts'

const NAME = /^[\p{L}\p{N}][\p{L}\p{N} ’'&,.()-]{0,59}$/u
const MOST_ABOUT = 200

/** By these words the thread knows an edit of the person’s own. */
export const CHANGED_MYSELF = 'I changed it myself'

export function saveWorking<Rec extends ProgramRecord>(
  host: GateHost<Rec>,
  rec: Rec,
  change: WorkingChange,
): { looked: GateLook<Rec>; compiled: CompiledProgram | null } {
  const title = change.title?.trim()
  if (title !== undefined && !NAME.test(title)) {
    throw badInput('Give it a short name: letters, numbers and spaces.')
  }
  const folder = host.files(rec)
  if (change.files) writeWorking(folder, savable(folder, change.files))

  const labels = {
    title: title ?? rec.title,
    about: change.about === undefined ? rec.about : cut(change.about.trim(), MOST_ABOUT),
  }
  if (labels.title !== rec.title || labels.about !== rec.about) host.put({ ...rec, ...labels })
  const looked = look(host, host.get(rec.id), change.by)
  const program = looked.files[PROGRAM] ?? ''
  return { looked, compiled: program.trim() === '' ? null : host.compile(program) }
}

/**
 * The person’s own edit in the window. The maker agent reads of it at its next turn, but only once
 * it is written: it must not hear of a change that never happened.
 */
export function saveByPerson<Rec extends ProgramRecord>(
  host: GateHost<Rec>,
  rec: Rec,
  files: FileEdits,
): GateLook<Rec> {
  const folder = host.files(rec)
  const edits = savable(folder, files)
  const before = workingFiles(folder)
  writeWorking(folder, edits)
  const changed = changesOf(before, workingFiles(folder))
  if (changed.length > 0 && rec.session) {
    const line = changeLine(changed)
    host.sessions.add({
      kind: 'user',
      session: rec.session,
      exchange: host.sessions.exchanges(rec.session) + 1,
      shown: `${CHANGED_MYSELF}: ${line}.`,
      text: [
        `I changed the files myself (${line}). Go on from these, not from what you wrote before:`,
        ...Object.entries(edits).flatMap(([path, text]) =>
          text === null ? [] : [`${path}:\n\`\`\`\n${text}\`\`\``],
        ),
      ].join('\n\n'),
    })
  }
  return look(host, rec, 'person')
}

/** The edits, checked. Throws when they can’t be saved. */
function savable(folder: ReturnType<GateHost['files']>, files: FileEdits): FileEdits {
  const edits = checkedEdits(folder, files)
  if (edits[PROGRAM]?.trim() === '') throw badInput('Write the program first.')
  return edits
}
