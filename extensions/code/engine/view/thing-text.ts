import { readdir, realpath } from 'node:fs/promises'
import { join } from 'node:path'
import { type Handback, line, missing, type Thing, whenOf } from '#packages/contracts'
import { tryGit } from '#packages/git'
import { readPlainFile, shownPath, within } from '#packages/os'
import { code } from '../bound.ts'
import { findSession, norm } from '../sessions/rows.ts'
import { isProjectThing, plainId } from '../things.ts'
import type { CodeProject, CodeSession } from '../types.ts'

const README = /^readme(\.(md|markdown|rst|txt))?$/i
/** Characters. */
const MOST_README = 20_000
const MOST_SESSIONS = 12
const MOST_COMMITS = 15
const MOST_FILES = 8

/** A project or a session as others read it, such as a space that claims it. */
export async function thingText({ id }: Pick<Thing, 'id'>): Promise<string> {
  const project = isProjectThing(id) && code().projects.get(plainId(id))
  if (project) return projectText(project)
  const session = findSession(id)
  if (session) return sessionLines(session).join('\n')
  throw missing('That isn’t in Code any more.')
}

async function projectText({ id, folder }: CodeProject): Promise<string> {
  const [readme, commits] = await Promise.all([
    readmeIn(folder).catch(() => ''),
    tryGit(['log', `-${MOST_COMMITS}`, '--format=%as %s'], folder),
  ])
  const sessions = code().sessions.find('project = ?', [id], 'rowid desc', MOST_SESSIONS)
  const parts = [
    ['It lies in', shownPath(folder)],
    ['Recent sessions', sessions.map(norm).flatMap(sessionLines).join('\n')],
    ['Latest commits', commits.ok ? commits.out.trim() : ''],
    ['Its README', readme],
  ]
  return parts.flatMap(([title, text]) => (text ? `${title}:\n${text}` : [])).join('\n\n')
}

/** Its head, what it said last, and what it changed. */
function sessionLines({ title, state, startedAt, said, task }: CodeSession): string[] {
  const { changed = [] } = (code().e.tasks.get(task)?.handback ?? {}) as Partial<Handback>
  const more = changed.length > MOST_FILES ? [`and ${changed.length - MOST_FILES} more files`] : []
  return [
    `- ${whenOf(startedAt)} ${title} (${state})`,
    ...(said ? [`  ${line(said, 300)}`] : []),
    ...[...changed.slice(0, MOST_FILES), ...more].map((file) => `  ${file}`),
  ]
}

/** The beginning of the README, if it really lies there. */
async function readmeIn(folder: string): Promise<string> {
  const name = (await readdir(folder)).find((one) => README.test(one))
  if (!name) return ''
  const path = await realpath(join(folder, name))
  if (!within(path, await realpath(folder))) return ''
  let text = ''
  const decoder = new TextDecoder()
  for await (const piece of readPlainFile(path)) {
    text += decoder.decode(piece, { stream: true })
    if (text.length >= MOST_README) break
  }
  return text.slice(0, MOST_README).trim()
}
