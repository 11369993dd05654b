import { homedir } from 'node:os'
import { join } from 'node:path'
import { type By, type FunctionResult, present } from '#packages/contracts'
import { platformWords, shownPath } from '#packages/os'
import { subjectLines, subjectOf } from '../about/subject.ts'
import { design } from '../store/design.ts'
import { dirOf } from '../store/folders.ts'
import { patch } from '../store/projects.ts'
import type { Subject } from '../types/drawing.ts'
import type { BuildPick, DesignProject } from '../types/project.ts'
import { type Call, dataOf, textFrom } from './call-code.ts'
import { buildIn } from './last-place.ts'
import { codeProjects, lookIn } from './places.ts'
import { notStarted, startSession, writeUp } from './send-to-code.ts'

/** Has Code look where to build a design, and ask the person before it does. */
export async function lookFirst(
  project: DesignProject,
  pick: BuildPick,
  by: By | undefined,
  call: Call,
): Promise<FunctionResult> {
  const [subject, projects] = await Promise.all([
    subjectOf(project).catch(() => undefined),
    codeProjects(call),
  ])
  const last = buildIn(project)
  const place = await lookIn(project, call, subject?.folder)
  const { brief, files } = await writeUp(project, pick)
  const request = whereBrief(project, brief, {
    subject,
    projects,
    last: last === 'here' ? 'the design itself' : projects.find(({ id }) => id === last)?.name,
  })
  const card = await startSession(call, place, present({ request, look: true, files, by }))
  if (card.state === 'failed') return notStarted(card)

  const look = textFrom(dataOf(card).session) ?? ''
  patch(project.id, {
    build: present({
      state: 'looking',
      look,
      task: card.task,
      open: card.open,
      pick: { ...pick, in: 'ask' },
      by,
      at: design().e.store.now(),
      where: place.name,
    }),
  })
  return present<FunctionResult>({
    state: card.state,
    summary: `Code is looking where to build it, from ${place.name}: it asks you before it builds`,
    made: card.made,
    task: card.task,
    open: card.open ?? '#/code',
    data: { look, in: 'ask', where: place.name, brief: request },
  })
}

/** What Code is asked to look for, with the brief of what it builds afterwards. */
function whereBrief(
  project: DesignProject,
  brief: string,
  {
    subject,
    projects,
    last,
  }: {
    subject: Subject | undefined
    projects: { name: string; path: string }[]
    /** Where it was built before, in words. */
    last: string | undefined
  },
): string {
  const own = projects.map(({ name, path }) => `${name} (${shownPath(path)})`).join('; ')
  return [
    `Find where “${project.name}” should be built, and ask me before anything is built. Read anything you need on this ${platformWords().computer}; change no file in this turn.`,
    `The design: ${shownPath(dirOf(project))}/ (a small React app; the brief below says what is in it).`,
    subjectLines(subject),
    own && `My Code projects: ${own}.`,
    last && `Last time it was built in ${last}: offer that first.`,
    `Decide two to four places it could go: into the folder it is about (a new project there, or an update of the one there: which files, which route), into one of my Code projects, as a new project (its folder, under ${shownPath(join(homedir(), 'projects'))}), or here, in the design. Then ask me with one question, “Where should Code build it?”, each place a choice: its label the place in a few words, its description what you would do there. If you can't ask that way, list them as 1., 2., 3. and stop; I answer in words.`,
    "Once I have answered, end your turn with what you will do there, in a few lines, and a last line exactly:\nBuild in: <the folder's whole path>",
    '---',
    brief,
  ]
    .filter(Boolean)
    .join('\n\n')
}
