import { present } from '#packages/contracts'
import type { HelperId } from '#packages/helpers'
import { shownPath } from '#packages/os'
import { driven } from '../assistants/models.ts'
import { catalogue } from '../assistants/shown.ts'
import { code } from '../bound.ts'
import { pastOf } from '../past/past-sessions.ts'
import { projectPicks } from '../picks/picks.ts'
import { editorHere } from '../projects/editor.ts'
import { parentFolder, projects } from '../projects/projects.ts'
import type { CodeHome, CodeProject, PastSession, ProjectView } from '../types.ts'
import { sessionsOf } from './project-sessions.ts'
import { pastEnv } from './session-view.ts'

/** Without `past` it looks for the helpers’ own sessions in the project’s folder. */
export async function projectOut(
  project: CodeProject,
  past?: readonly PastSession[],
): Promise<ProjectView> {
  const { id, name, folder, kind } = project
  const own = past ?? (await pastOf([folder], pastEnv())).get(folder)
  const sessions = sessionsOf(id, own)
  const { dirs, ...picks } = projectPicks(project)
  return present({
    id,
    name,
    path: shownPath(folder),
    kind,
    changedAt: Math.max(project.changedAt, ...sessions.map(({ at }) => at)),
    helper: helperFor(project),
    sessions,
    picks: { ...picks, dirs: dirs.map(shownPath) },
  })
}

/** Every project and helper: what Code’s first screen shows. */
export async function home(): Promise<CodeHome> {
  const all = projects()
  const past = await pastOf(
    all.map(({ folder }) => folder),
    pastEnv(),
  )
  return present({
    projects: await Promise.all(
      all.map((project) => projectOut(project, past.get(project.folder) ?? [])),
    ),
    helpers: await catalogue(),
    pick: pickOf() ?? null,
    editor: editorHere()?.name,
    parent: shownPath(parentFolder()),
  })
}

/** Who does a project’s work when nobody is named. */
export function helperFor({ helper }: Pick<CodeProject, 'helper'>): HelperId | undefined {
  return helper ?? pickOf()
}

/** Whom the person’s settings pick for Code’s work. */
function pickOf(): HelperId | undefined {
  const worker = code().e.models.who('code', 'changes')
  const helper = 'refused' in worker ? undefined : worker.helper
  return helper !== undefined && driven(helper) ? helper : undefined
}
